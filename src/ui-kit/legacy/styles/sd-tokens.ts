/** Of the customer's display. */
export const sdTokens = {
  boxShadow: {
    default:
      '0 1px 2px rgb(38 50 68 / 0.08), 0 2px 6px rgb(38 50 68 / 0.08), 0 8px 20px rgb(38 50 68 / 0.08), 0 0 1px rgb(0 0 0 / 0.12)',
    receiptShadow:
      '0 1px 1px rgb(95 109 121 / 0.06), 0 2px 4px rgb(95 109 121 / 0.06), 0 6px 12px rgb(95 109 121 / 0.08), 0 12px 28px rgb(95 109 121 / 0.1), 0 24px 56px rgb(95 109 121 / 0.1)',
  },
  color: {
    backgroundDefault: '#ffffff',
    secondaryBackground: '#f0f0f0',
    textPrimary: '#000000',
    textSecondary: '#999999',
    border: '#D1D6DF',
  },
  receiptTotal: { backgroundDefault: '#F8FAFB', textSecondary: '#5F6D79', delimiter: '#D1D6DF' },
  borderRadius: { default: 16 },
} as const;
