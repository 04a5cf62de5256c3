import { settingsBusClient } from '#shared/page/bus-clients.ts';
import { NUMBER_SETTINGS } from '#shared/settings/defaults.ts';
import { createTxt } from '#shared/texts/texts.ts';

const problemTxt = createTxt({
  ru: {
    unreadable:
      'Файл настроек не читается, и касса взяла обычные: адрес сервиса — {address}. Покажите файл тому, кто настраивал кассу: {file}',
    'no-address':
      'Адрес сервиса в настройках записан с ошибкой: «{address}». Исправьте apiHostname в файле {file} и запустите кассу снова.',
    refused: 'Настройки не годятся, и касса взяла обычные: {names}. Исправьте их в файле {file}',
    'other-service':
      'Имя и пароль уйдут не в обычный сервис, а в {address}. Если вы его не выбирали, не вводите пароль и позвоните в поддержку.',
  },
  uz: {
    unreadable:
      'Sozlamalar fayli oʻqilmadi, kassa odatdagilarini oldi: xizmat manzili — {address}. Faylni kassani sozlagan odamga koʻrsating: {file}',
    'no-address':
      'Sozlamalarda xizmat manzili xato yozilgan: «{address}». {file} faylida apiHostname ni tuzating va kassani qayta ishga tushiring.',
    refused: 'Sozlamalar yaroqsiz, kassa odatdagilarini oldi: {names}. Ularni tuzating: {file}',
    'other-service':
      'Ism va parol odatdagi xizmatga emas, {address} ga ketadi. Uni siz tanlamagan boʻlsangiz, parolni kiritmang va yordam xizmatiga qoʻngʻiroq qiling.',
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
