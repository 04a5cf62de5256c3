import { createTxt } from '#shared/texts/texts.ts';

/** What the panel for testers answers. */
export const testTxt = createTxt({
  ru: {
    'sign-out-first': 'Адрес меняется до входа: сначала выйдите из кассы.',
    'no-host': 'Это не адрес сервиса: «{hostname}». Нужно имя компьютера, можно с портом.',
    'host-is-used': 'Касса обращается к {hostname}',
    'no-feed': 'В настройках не сказано, где лежат новые версии (updateFeedUrl). Введите адрес целиком.',
    'no-version': 'По этому адресу нет другой версии',
  },
  uz: {
    'sign-out-first': 'Manzil kirishdan oldin oʻzgartiriladi: avval kassadan chiqing.',
    'no-host': 'Bu xizmat manzili emas: «{hostname}». Kompyuter nomi kerak, port bilan ham boʻladi.',
    'host-is-used': 'Kassa {hostname} manziliga murojaat qiladi',
    'no-feed': 'Sozlamalarda yangi versiyalar qayerdaligi aytilmagan (updateFeedUrl). Manzilni toʻliq kiriting.',
    'no-version': 'Bu manzilda boshqa versiya yoʻq',
  },
});
