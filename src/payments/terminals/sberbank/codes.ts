/** The component's functions. */
export const Func = {
  ПолучитьНомерТерминалаИМерчанта: 7007,
  ТестСоединенияПинпада: 7003,
  Оплата: 4000,
  Возврат: 4002,
  ПодтвердитьТранзакцию: 6001,
  Suspend: 6003,
  АварийнаяОтмена: 6004,
  СверкаИтогов: 6000,
  КраткийОтчет: 7004,
  ПолныйОтчет: 7000,
  ПоследнийЧек: 7001,
} as const;
export type FuncCode = (typeof Func)[keyof typeof Func];

/** The component's parameters: some are set before a function runs, the others tell what came of it. */
export const Param = {
  amount: 'Amount',
  cardType: 'CardType',
  cheque: 'Cheque',
  termNum: 'TermNum',
  rrn: 'RRN',
  authCode: 'AuthCode',
  clientCard: 'ClientCard',
} as const;
export type ParamName = (typeof Param)[keyof typeof Param];

/** All of these names are written in Cyrillic letters, `ОК` too: in Latin ones it is `undefined`. */
export const ResponseCode = { ОК: 0, ПинпадНеПодключен: 99 } as const;

export const CardType = { Auto: '0' } as const;

const cheque = (text: string) => ['*****', text, '*****'].join('\n');

/** Of an operation that the component takes back by itself. */
export const rejectCheque = cheque(
  'Операция по банковской карте не выполнена. В случае списания средства будут возвращены.',
);
/** Of one that nobody but the bank can take back. */
export const extraRejectCheque = cheque(
  'Операция по банковской карте не выполнена. Если необходимо отменить операцию – то только ручной обработкой через письмо в банк с пояснением ситуации и приложением имеющихся документов.',
);
