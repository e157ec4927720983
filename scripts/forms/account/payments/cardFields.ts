/** Card numbers and their dates are digits, not amounts: a leading 0 counts, and an empty one is not 0. */
export const digits = { type: 'tel' } as const;

export const payMethod = { disabled: true, lookup: { filter: 'Pay Method', column: 'ccode', line: 'ccode' } } as const;

export const expiry = {
  receiptExpMM: { text: 'Expiry (MM)', ...digits },
  receiptExpYY: { text: 'Expiry (YY)', ...digits },
};
