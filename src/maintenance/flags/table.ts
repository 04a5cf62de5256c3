/** "devOnly": on in a development build; "stageOrDev": in a stage build too. */
export type FlagValue = boolean | 'devOnly' | 'stageOrDev';
export type FlagSource = 'manual' | 'remote';

/** Who changed a flag last, and its value before the first change. */
export type FlagMeta = { source: FlagSource; original: FlagValue };

export type FeatureFlagDefinition = {
  task: string;
  enabled: FlagValue;
  /** What the flag editor shows. */
  description: string;
  /** The version that brought the feature; null while none has. */
  release?: string | null;
  meta?: FlagMeta;
};

const flag = (task: string, enabled: FlagValue, description: string, release?: string | null) => ({
  task,
  enabled,
  description,
  release,
});

const table = {
  beerKz: flag('PW-9333', true, 'Пиво КЗ', '4.347'),
  isAdvancePaymentEnabled: flag('PW-6337', false, 'Авансы', null),
  nonCashFRTags: flag('PW-7843', false, 'Передача данных из терминала в теги ККТ', null),
  saleDebt: flag('PW-8168', true, 'Продажа в долг', '4.335'),
  debtPaymentCheckout: flag('PW-9448', true, 'Новый экран выбора способа оплаты при погашении долга', '4.348'),
  counterpartyPayOffDebtMenu: flag('PW-9107', true, 'Меню погашения долга в поиске покупателя', '4.346'),
  shiftPayOffDebtStats: flag('PW-9107', true, 'Погашение долга в статистике смены', '4.346'),
  isTranslate: flag('PW-8605', true, 'Переключение языков', '4.334'),
  piotUnavailableNotification: flag(
    'PW-9674',
    true,
    'Опрос статуса ТС ПИоТ и плашка его недоступности на экране чека',
    '4.351',
  ),
  allowUnitodyPartialReturn: flag('PW-8972', 'devOnly', 'Частичный возврат для терминалов Unitody'),
  useNxOrdersPage: flag('PW-9787', true, 'Страница заказов покупателей на собственных экранах', ''),
  useNxOperationsPage: flag(
    'PW-9861',
    true,
    'Собственная страница истории с карточками операций и возвратами',
    '4.355',
  ),
  piotEnvDiagnostic: flag('PW-9077', true, 'Диагностика ПИоТ', '4.351'),
  piotEnvDiagnosticPart2: flag('PW-9077', true, 'Диагностика ПИоТ: Часть 2: ЕСМ и оркестратор', '4.352'),
  piotEnvDiagnosticCopyButton: flag('PW-9673', true, 'Кнопка копирования результата диагностики ПИоТ', '4.352'),
  receiptEditorPluginConstructor: flag('PW-9689', true, 'Конструктор позиции чека для штучного товара', 'v4.355'),
  useRemoteFeatureFlags: flag('PW-9690', true, 'Удалённые фича-флаги', '4.353'),
};

export type Flag = keyof typeof table;

/** The feature flags of this process. Each process has its own copy; the main one follows the page's changes. */
export const FLAGS: Record<Flag, FeatureFlagDefinition> = table;

/** The flags in the table's order. */
export const FLAG_KEYS = Object.keys(FLAGS) as Flag[];

export const isFlag = (key: string): key is Flag => Object.hasOwn(FLAGS, key);
