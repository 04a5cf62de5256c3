import { settingsBusClient } from '#bus/page/clients.ts';
import { createTxt } from '#shared/texts/texts.ts';

const problemTxt = createTxt({
  ru: {
    unreadable:
      'Файл настроек не читается, и касса взяла обычные: адрес сервиса — {address}. Покажите файл тому, кто настраивал кассу: {file}',
    'no-address':
      'Адрес сервиса в настройках записан с ошибкой: «{address}». Исправьте apiHostname в файле {file} и запустите кассу снова.',
  },
  uz: {
    unreadable:
      'Sozlamalar fayli oʻqilmadi, kassa odatdagilarini oldi: xizmat manzili — {address}. Faylni kassani sozlagan odamga koʻrsating: {file}',
    'no-address':
      'Sozlamalarda xizmat manzili xato yozilgan: «{address}». {file} faylida apiHostname ni tuzating va kassani qayta ishga tushiring.',
  },
});

/** What the cashier has to know of the settings files; the empty text when they are as somebody wants them. */
export async function tellSettingsProblem(): Promise<string> {
  const problem = await settingsBusClient.getProblem();
  return problem ? problemTxt(problem.kind, problem) : '';
}
