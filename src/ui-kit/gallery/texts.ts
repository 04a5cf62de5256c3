/*
 * Holds the sample texts of the gallery in two languages and joins them into one lookup by key.
 * Many are long on purpose of layout: long words and sentences show how a control wraps or cuts
 * its text.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * These keys define the full set for both languages. Some of them, such as piece and metre, are
 * also used as option values, so renaming one touches the controls too. The browser test finds a
 * group by the exact Russian text of name.
 */
const ru = {
  pay: 'Оплатить',
  cancel: 'Отменить продажу',
  long: 'Зарегистрировать контрагента и распечатать товарный чек',
  name: 'Наименование организации',
  price: 'Цена, ₽',
  hint: 'Как в учредительных документах',
  error: 'Укажите наименование',
  switch: 'Печатать чек',
  description: 'Электронный чек уйдёт покупателю в любом случае',
  message: 'Нет связи с кассовым аппаратом. Проверьте питание и кабель, затем повторите печать чека.',
  goods: 'Молоко пастеризованное «Деревенское» 3,2 %, 930 мл',
  question: 'Удалить отложенный чек?',
  answer: 'Чек нельзя будет восстановить.',
  remove: 'Удалить',
  keep: 'Оставить',
  unit: 'Единица измерения',
  piece: 'Штука',
  kilogram: 'Килограмм',
  litre: 'Литр',
  metre: 'Погонный метр',
  sending: 'Отправляем журналы в службу поддержки',
  add: 'Новый расход',
};

/**
 * The Record type ties this table to the Russian one: a missing or an extra key fails type
 * checking.
 */
const uz: Record<keyof typeof ru, string> = {
  pay: 'Toʻlash',
  cancel: 'Savdoni bekor qilish',
  long: 'Kontragentni roʻyxatdan oʻtkazish va tovar chekini chop etish',
  name: 'Tashkilotning nomi',
  price: 'Narx, soʻm',
  hint: 'Taʼsis hujjatlarida koʻrsatilganidek',
  error: 'Nomini koʻrsating',
  switch: 'Chekni chop etish',
  description: 'Elektron chek har qanday holatda ham xaridorga yuboriladi',
  message:
    'Kassa apparati bilan aloqa yoʻq. Quvvat manbai va kabelni tekshiring, soʻngra chekni qaytadan chop etib koʻring.',
  goods: 'Pasterizatsiyalangan «Qishloqcha» suti 3,2 %, 930 ml',
  question: 'Kechiktirilgan chek oʻchirilsinmi?',
  answer: 'Chekni qayta tiklab boʻlmaydi.',
  remove: 'Oʻchirish',
  keep: 'Qoldirish',
  unit: 'Oʻlchov birligi',
  piece: 'Dona',
  kilogram: 'Kilogramm',
  litre: 'Litr',
  metre: 'Pogon metr',
  sending: 'Jurnallar qoʻllab-quvvatlash xizmatiga yuborilmoqda',
  add: 'Yangi xarajat',
};

export const galleryTxt = createTxt({ ru, uz });
