export { AssortmentSearch } from './assortment-search/AssortmentSearch.tsx';
export { Bonus, CreateCounterpartyContainer } from './counterparty/index.ts';
export { DiscountSelectModal } from './discount-select/DiscountSelectModal.tsx';
export { AppPayment, CashAndCard, SelectCard } from './payment/eps/index.ts';
export { MixedPayment } from './payment/mixed/index.ts';
export { QRPayment } from './payment/qr/index.ts';
export { PriceDiscountTotal } from './price-discount-total/PriceDiscountTotal.tsx';
export { ReceiptBody } from './receipt-body/ReceiptBody.tsx';
