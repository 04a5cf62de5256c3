/*
 * Builds the lookup of the messages that the mark check views show, in Russian and in Uzbek. Both
 * languages hold the same set of keys, so a key that is added or renamed in one has to follow in
 * the other. A view asks by key, as Mark does for a keg without a code, and messages with a
 * placeholder also need its value.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Messages with a count choose their wording by the plural rules of the language. Russian gives 1
 * and 21 to one, 2 to 4 to few, and 5 falls to other, as there is no branch for many: 22 reads "22
 * кода не прошли проверку", 5 reads "5 кодов не прошли проверку". Where the verb changes with the
 * number, it stands inside the branches. In Uzbek the branch other serves every count.
 */
export const markViewsTxt = createTxt({
  ru: {
    'missing-setting': 'Коды маркировки не проверяются: в настройках этой кассы не указан {name}',

    'mark-check-result.source-piot': 'ТС ПИоТ',
    'mark-check-result.source-chz': 'Система маркировки',
    'mark-check-result.source-fr': 'Касса',
    'mark-check-result.source-local-module': 'Локальный модуль',
    'mark-check-result.mode-online': 'онлайн',
    'mark-check-result.mode-offline': 'офлайн',

    'marks-check-status.in-progress': 'Код проверяется',
    'marks-check-status.failed':
      '{count, plural, one {# код не прошёл} few {# кода не прошли} other {# кодов не прошли}} проверку',
    'marks-check-status.failed-one': 'Код не прошёл проверку',
    'marks-check-status.unchecked': '{count, plural, one {# код} few {# кода} other {# кодов}} не удалось проверить',
    'marks-check-status.take-out': 'Уберите товар из чека',
    'marks-check-status.other-keg': 'Выберите другую кегу',
    'marks-check-status.timeout': 'Касса не успела проверить код',
    'marks-check-status.unknown': 'Код не удалось проверить',
    'marks-check-status.emergency': 'Продажа в аварийном режиме',
    'marks-check-status.success': 'Код проверен',
    'marks-check-status.no-code': 'без кода',
    'marks-check-status.success-offline': 'Код проверен без интернета, не полностью',
  },
  uz: {
    'missing-setting': 'Markirovka kodlari tekshirilmayapti: bu kassa sozlamalarida {name} koʻrsatilmagan',

    'mark-check-result.source-piot': 'TS PIoT',
    'mark-check-result.source-chz': 'Markirovka tizimi',
    'mark-check-result.source-fr': 'Kassa',
    'mark-check-result.source-local-module': 'Mahalliy modul',
    'mark-check-result.mode-online': 'onlayn',
    'mark-check-result.mode-offline': 'oflayn',

    'marks-check-status.in-progress': 'Kod tekshirilmoqda',
    'marks-check-status.failed': '{count, plural, other {# ta kod}} tekshiruvdan oʻtmadi',
    'marks-check-status.failed-one': 'Kod tekshiruvdan oʻtmadi',
    'marks-check-status.unchecked': '{count, plural, other {# ta kodni}} tekshirib boʻlmadi',
    'marks-check-status.take-out': 'Tovarni chekdan olib tashlang',
    'marks-check-status.other-keg': 'Boshqa kegni tanlang',
    'marks-check-status.timeout': 'Kassa kodni tekshirishga ulgurmadi',
    'marks-check-status.unknown': 'Kodni tekshirib boʻlmadi',
    'marks-check-status.emergency': 'Avariya rejimida sotilmoqda',
    'marks-check-status.success': 'Kod tekshirildi',
    'marks-check-status.no-code': 'kodsiz',
    'marks-check-status.success-offline': 'Kod internetsiz tekshirildi, toʻliq emas',
  },
});
