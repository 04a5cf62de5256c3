import { createTxt } from '#shared/texts/texts.ts';

/** What the cashier reads of the register's failures, by the name of the error. */
export const frdriverTxt = createTxt({
  ru: {
    DeviceNotFound: 'Ошибка печати. ККТ не подключена. Для завершения операции необходимо подключить ККТ.',
    ShiftExceeds24Hours: 'Смена превысила 24 часа. Закройте текущую смену и продолжите.',
    ShiftAlreadyClosedException: 'Смена на ККТ уже закрыта. Закройте смену в Вармео и продолжите.',
    OutOfPaperException: 'В ККТ закончилась бумага. Вставьте бумагу, чтобы продолжить.',
    UnregisteredTaxationTypeException: 'Система налогообложения чека не зарегистрирована в ККТ.',
    TaxationTypesNotReceivedOnConnectException:
      'ККТ не сообщила зарегистрированные системы налогообложения. Проверьте регистрацию ККТ и подключите её снова.',
    InvalidVatException: 'ККТ не поддерживает ставку НДС позиции.',
    ReceiptStateUnknownException:
      'Связь с ККТ прервалась во время печати чека. Проверьте, вышел ли чек, прежде чем повторять.',
  },
  uz: {
    DeviceNotFound: 'Chop etishda xato. KKT ulanmagan. Amalni yakunlash uchun KKTni ulang.',
    ShiftExceeds24Hours: 'Smena 24 soatdan oshdi. Joriy smenani yoping va davom eting.',
    ShiftAlreadyClosedException: 'KKTda smena allaqachon yopilgan. Varmeoda smenani yoping va davom eting.',
    OutOfPaperException: 'KKTda qogʻoz tugadi. Davom etish uchun qogʻoz qoʻying.',
    UnregisteredTaxationTypeException: 'Chekning soliq tizimi KKTda roʻyxatdan oʻtmagan.',
    TaxationTypesNotReceivedOnConnectException:
      'KKT roʻyxatdan oʻtgan soliq tizimlarini bildirmadi. KKT roʻyxatini tekshiring va uni qayta ulang.',
    InvalidVatException: 'KKT pozitsiyaning QQS stavkasini qoʻllab-quvvatlamaydi.',
    ReceiptStateUnknownException:
      'Chek chop etilayotganda KKT bilan aloqa uzildi. Takrorlashdan oldin chek chiqqanini tekshiring.',
  },
});
