/*
 * Keeps the Russian and Uzbek texts and turns them into one lookup by key. The Russian table
 * defines which keys exist.
 */
import { createTxt } from '#shared/texts/texts.ts';

const ru = {
  'confirm-dialog.confirm-button-label': 'Подтвердить',
  'confirm-dialog.cancel-button-label': 'Отмена',
  'qr-code-carousel.fiscal-receipt-warning': 'Это не фискальный чек. Дождитесь печати чека на кассе.',
  'numeric-input.max': 'Макс.',
  'search-bar.placeholder': 'Поиск',
  'product-count-bar.quantity': 'Количество',
  'product-count-bar.price': 'Цена',
};

/**
 * Typed by the keys of `ru`, so a key missing here, or one that `ru` lacks, fails type checking.
 * Add each new text to both.
 */
const uz: Record<keyof typeof ru, string> = {
  'confirm-dialog.confirm-button-label': 'Tasdiqlash',
  'confirm-dialog.cancel-button-label': 'Bekor qilish',
  'qr-code-carousel.fiscal-receipt-warning': 'Bu fiskal chek emas. Kassada chek chop etilishini kuting.',
  'numeric-input.max': 'Maks.',
  'search-bar.placeholder': 'Qidiruv',
  'product-count-bar.quantity': 'Miqdor',
  'product-count-bar.price': 'Narx',
};

/** The older controls' own texts. */
export const uiTxt = createTxt({ ru, uz });
