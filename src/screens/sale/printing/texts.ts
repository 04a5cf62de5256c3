/*
 * Holds the Russian and Uzbek texts for printing: the receipt dialog, the printer settings, the
 * goods check button and the notice after sending. Both languages have the same keys, so a text
 * that is added, renamed or removed has to change in both blocks.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * The browser test of printing finds the save button and the message about a missing choice by
 * their Russian wording, so rewording them can break it.
 */
export const printingTxt = createTxt({
  ru: {
    'printing-dialog.title': 'Печать чека',
    'printing-dialog.description': 'Выберите принтер и бумагу. Касса запомнит выбор, его можно изменить в настройках.',
    'printing-dialog.save-settings-and-print-receipt-button': 'Сохранить и напечатать',
    'printing-settings.save-button': 'Сохранить',
    'printing-settings.no-printers': 'Принтеров нет. Подключите принтер к компьютеру и обновите список.',
    'printing-settings.no-choice': 'Выберите принтер.',
    'printing-settings.retry-button': 'Обновить список',
    'print-good-check-button.label': 'Напечатать товарный чек',
    'printing.sent': 'Чек отправлен на принтер',
  },
  uz: {
    'printing-dialog.title': 'Chekni chop etish',
    'printing-dialog.description':
      'Printer va qogʻozni tanlang. Kassa tanlovni eslab qoladi, uni sozlamalarda oʻzgartirish mumkin.',
    'printing-dialog.save-settings-and-print-receipt-button': 'Saqlash va chop etish',
    'printing-settings.save-button': 'Saqlash',
    'printing-settings.no-printers': 'Printer topilmadi. Printerni kompyuterga ulang va roʻyxatni yangilang.',
    'printing-settings.no-choice': 'Printerni tanlang.',
    'printing-settings.retry-button': 'Roʻyxatni yangilash',
    'print-good-check-button.label': 'Tovar chekini chop etish',
    'printing.sent': 'Chek printerga yuborildi',
  },
});
