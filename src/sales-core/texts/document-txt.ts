import { createTxt } from '#shared/texts/texts.ts';

/** What the core says of receipts put aside, of orders and of expenses. */
export const documentTxt = createTxt({
  ru: {
    'receipt.is-being-paid': 'Оплата ещё идёт. Сначала закончите её.',
    'receipt.put-aside': 'Чек отложен. Он ждёт в меню «Отложенные чеки».',
    'receipt.left-open': 'Чек на {sum} сохранён',
    'receipt.left-open-return': 'Возврат на {sum} сохранён',
    'receipt.left-open-text': 'Он был открыт, когда касса закрылась, и ждёт в меню «Отложенные чеки».',
    'receipt.waited-for-return': 'Он отложен на время возврата и ждёт в меню «Отложенные чеки».',
    'receipt.waits-for-terminal': 'Касса закончит его сама, когда терминал ответит.',
    'receipt.comment': 'Комментарий к чеку',
    'receipt.comment-save': 'Сохранить',
    'history.no-receipt': 'В этой учётной записи такого чека нет: возможно, его пробили в другой или на другой кассе.',
    'order.put-aside': 'Этот заказ уже ждёт в отложенных чеках.',
    'order.unknown-goods': 'Товар, которого нет в этой кассе. Обновите данные: Ctrl+F5.',
    'order.left-out': 'Не попало в чек: {goods}',
    'order.code-of-pack': 'Это код целой упаковки. Отсканируйте код каждой штуки.',
    'order.codes-missing': 'отсканированы не все коды маркировки',
    'order.code': 'Код маркировки',
    'order.code-of': 'Отсканируйте код с упаковки: {number} из {count}',
    'expense.unclear':
      'Касса не знает, вышел ли чек расхода, и спросит ККТ перед следующей операцией. Не вводите расход ещё раз.',
    'receipt.comment-hint': 'Его увидят в документе продажи. На чеке он не печатается.',
  },
  uz: {
    'receipt.is-being-paid': 'Toʻlov hali tugamagan. Avval uni tugating.',
    'receipt.put-aside': 'Chek keyinga qoldirildi. U «Kechiktirilgan cheklar» menyusida turibdi.',
    'receipt.left-open': '{sum} summadagi chek saqlandi',
    'receipt.left-open-return': '{sum} summadagi qaytarish saqlandi',
    'receipt.left-open-text': 'Kassa yopilganda u ochiq edi. Endi «Kechiktirilgan cheklar» menyusida turibdi.',
    'receipt.waited-for-return': 'U qaytarish vaqtida keyinga qoldirilgan, «Kechiktirilgan cheklar» menyusida turibdi.',
    'receipt.waits-for-terminal': 'Terminal javob berganda kassa uni oʻzi yakunlaydi.',
    'receipt.comment': 'Chekka izoh',
    'receipt.comment-save': 'Saqlash',
    'history.no-receipt': 'Bu hisobda bunday chek yoʻq: u boshqa hisobda yoki boshqa kassada urilgan boʻlishi mumkin.',
    'order.put-aside': 'Bu buyurtma kechiktirilgan cheklarda turibdi.',
    'order.unknown-goods': 'Bu kassada yoʻq tovar. Maʼlumotlarni yangilang: Ctrl+F5.',
    'order.left-out': 'Chekka tushmadi: {goods}',
    'order.code-of-pack': 'Bu butun qadoqning kodi. Har bir dona kodini skanerlang.',
    'order.codes-missing': 'markirovka kodlarining hammasi skanerlanmagan',
    'order.code': 'Markirovka kodi',
    'order.code-of': 'Qadoqdagi kodni skanerlang: {count} tadan {number}-chisi',
    'expense.unclear':
      'Kassa xarajat cheki chiqqanini bilmaydi va keyingi amaldan oldin KKTdan soʻraydi. Xarajatni qayta kiritmang.',
    'receipt.comment-hint': 'U sotuv hujjatida koʻrinadi. Chekda chop etilmaydi.',
  },
});
