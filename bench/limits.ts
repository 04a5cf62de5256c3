/**
 * What the figures must not go beyond, by group: a quarter above what a quiet machine with 8 cores measures, and for
 * `wholesale` what a shop is to wait at most. One moves up only with the reason in the commit.
 */
export const LIMITS = {
  controls: { row: 0.022, modal: 13.5 },
  data: { search: 17.5, barcode: 0.1, load: 3.6 },
  fiscal: { operation: 1.05 },
  frame: { start: 1.7, call: 1.4, callsAtOnce: 0.56 },
  growth: { rowsScan: 1.5, rowsPay: 3.7, waitingScan: 1.5, waitingPay: 1.4, yearScan: 1.5, yearPay: 1.3 },
  history: { search: 36 },
  receipt: {
    adding: 1.2,
    addingToMore: 4,
    changing: 0.75,
    changingInMore: 4,
    discount: 6.3,
    discountOverMore: 5.2,
  },
  sale: { scan: 29, burst: 2700, search: 41, pay: 53 },
  shell: { ready: 2.6 },
  wholesale: { signIn: 5000, discount: 100, open: 150, pay: 150, ready: 1500 },
};
