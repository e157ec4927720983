/** Card numbers and expiry dates are texts of digits, not numbers: "04" keeps its 0, and an empty field is not 0. */
export const digitsField = { type: 'tel' } as const;

export const payMethodField = {
  disabled: true,
  lookup: { filter: 'Pay Method', column: 'ccode', line: 'ccode' },
} as const;

export const expiryFields = {
  receiptExpMM: { text: 'Expiry (MM)', ...digitsField },
  receiptExpYY: { text: 'Expiry (YY)', ...digitsField },
};
