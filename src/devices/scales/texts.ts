/*
 * Holds the failure messages of the scales in two languages and can find the key of a message from
 * its Russian text. That way a failure that arrives as bare text can still be shown in the other
 * language.
 */
import { createTxt } from '#shared/texts/texts.ts';

const TEXTS = {
  ru: {
    'scale-controller.driver-not-found-error': 'Драйвер не найден',
    'scale-controller.error-scale-not-connected': 'Весы не подключены',
    'scale-controller.scale-not-found-error': 'Весы не найдены',
    'scale-controller.provider-not-found-error': 'Провайдер не найден',
    'scale-provider.driver-not-found-error': 'Драйвер не найден',
    'scale-provider.no-com-ports-found-error': 'Не найдено ни одного COM-порта',
    'scale-provider.unknown-vendor-name-error': 'Имя вендора не известно',
    'test-driver.port-not-selected-error': 'Порт не выбран',
  },
  uz: {
    'scale-controller.driver-not-found-error': 'Drayver topilmadi',
    'scale-controller.error-scale-not-connected': 'Tarozi ulanmagan',
    'scale-controller.scale-not-found-error': 'Tarozi topilmadi',
    'scale-controller.provider-not-found-error': 'Provayder topilmadi',
    'scale-provider.driver-not-found-error': 'Drayver topilmadi',
    'scale-provider.no-com-ports-found-error': 'Hech bir COM-port topilmadi',
    'scale-provider.unknown-vendor-name-error': 'Vendor nomi noma’lum',
    'test-driver.port-not-selected-error': 'Port tanlanmagan',
  },
} as const;
export const scalesCommonTxt = createTxt(TEXTS);

/** What the scales' processes say, who know Russian alone, in the cashier's language. */
export function translateFailure(text: string): Error | undefined {
  // The whole text must match exactly, so rewording a Russian entry here alone breaks its
  // translation. Two keys share 'Драйвер не найден'; the first one is found, which makes no
  // difference as long as their Uzbek texts are the same too.
  const key = (Object.keys(TEXTS.ru) as (keyof typeof TEXTS.ru)[]).find((name) => TEXTS.ru[name] === text);
  // A text that is not in the table gives undefined, and the caller has to decide what to show
  // instead.
  return key && new Error(scalesCommonTxt(key));
}
