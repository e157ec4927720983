/** Card numbers and their dates are digits, not amounts: a leading 0 counts, and an empty one is not 0. */
export const digitsField = { type: 'tel' } as const;

export const payMethodField = {
  disabled: true,
  lookup: { filter: 'Pay Method', column: 'ccode', line: 'ccode' },
} as const;

export const expiryFields = {
  receiptExpMM: { text: 'Expiry (MM)', ...digitsField },
  receiptExpYY: { text: 'Expiry (YY)', ...digitsField },
};
