import { settingsBusClient } from '#shared/page/bus-clients.ts';
import { NUMBER_SETTINGS } from '#shared/settings/defaults.ts';
import { createTxt } from '#shared/texts/texts.ts';

const problemTxt = createTxt({
  ru: {
    unreadable:
      'Файл настроек не читается, адрес сервиса обычный: {address}. Покажите тому, кто настраивал кассу: {file}',
    'no-address':
      'Адрес сервиса записан с ошибкой: «{address}». Исправьте apiHostname в файле {file} и запустите кассу снова.',
    refused: 'Настройки не годятся, и касса взяла обычные: {names}. Исправьте их в файле {file}',
    'other-service': 'Имя и пароль уйдут в {address}, а не в обычный сервис. Незнаком? Звоните в поддержку.',
  },
  uz: {
    unreadable:
      'Sozlamalar fayli oʻqilmadi, xizmat manzili odatdagi: {address}. Kassani sozlagan odamga koʻrsating: {file}',
    'no-address':
      'Xizmat manzili xato yozilgan: «{address}». {file} faylida apiHostname ni tuzating va kassani qayta oching.',
    refused: 'Sozlamalar yaroqsiz, kassa odatdagilarini oldi: {names}. Ularni tuzating: {file}',
    'other-service':
      'Ism va parol odatdagi xizmatga emas, {address} ga ketadi. Notanishmi? Yordam xizmatiga qoʻngʻiroq qiling.',
  },
});

/** A number is told with what it may be. */
function nameOf(setting: string) {
  const { least, most } = NUMBER_SETTINGS[setting as keyof typeof NUMBER_SETTINGS] ?? {};
  return least === undefined ? setting : `${setting} (${least}…${most})`;
}

/** What the cashier has to know of the settings files; the empty text when they are as somebody wants them. */
export async function tellSettingsProblem(isSignedIn = false): Promise<string> {
  const problem = await settingsBusClient.getProblem();
  // The other service has the password already.
  if (!problem || (isSignedIn && problem.kind === 'other-service')) return '';
  const { kind, refused, ...where } = problem;
  return problemTxt(kind, { ...where, names: refused.map(nameOf).join(', ') });
}
