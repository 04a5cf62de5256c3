import { createTxt } from '#shared/texts/texts.ts';

/** What the cashier reads when the fiscal module of Uzbekistan refuses, or doesn't answer. */
export const uzTxt = createTxt({
  ru: {
    'uzpos-client.payment-failed-error': 'Оплата через приложение не прошла. {msg}',

    'epos.no-answer': 'Фискальный модуль E-POS не отвечает. Проверьте, запущен ли он на этом компьютере, и повторите.',
    'epos.http-error': 'Фискальный модуль E-POS ответил ошибкой. Перезапустите его и повторите.',
    'epos.registered': 'Чек зарегистрирован, но модуль E-POS не сообщил его номер. Ещё раз его пробивать не нужно.',
    'epos.unknown':
      'Фискальный модуль E-POS отказал по причине, которой касса не знает. Повторите. Если не поможет, позвоните в поддержку E-POS: ответ модуля записан в журнале кассы.',
    'epos.field':
      'У товара в чеке не хватает данных для фискального модуля. Обновите товары и добавьте его в чек заново.',
    'epos.shift-is-open': 'Смена в фискальном модуле уже открыта.',
    'epos.shift-is-closed': 'Смена в фискальном модуле не открыта.',
    'epos.shift-is-empty': 'В этой смене ещё нет чеков.',
    'epos.class-code':
      'У товара в чеке неверный код ИКПУ. Исправьте его в карточке товара, обновите товары и добавьте его в чек заново.',
    'epos.balance': 'На счёте покупателя не хватает денег. Пусть он заплатит другим способом.',
    'epos.unit-code': 'У товара в чеке неверный код единицы измерения. Исправьте его в карточке товара.',
    'epos.package-code': 'У товара в чеке неверный код упаковки. Исправьте его в карточке товара.',
    'epos.fiscal-sign': 'Налоговая не нашла чек, по которому делается возврат.',
    'epos.token':
      'Фискальный модуль E-POS не принял эту кассу: в настройках нет токена (tokenEPOS) или он неверный. Покажите это тому, кто настраивал кассу.',
    'epos.code-expired': 'QR-код покупателя устарел. Пусть он покажет новый.',
    'epos.code-wrong': 'Код покупателя не подошёл. Пусть он откроет приложение заново и покажет новый.',
    'epos.access': 'Сервер налоговой не пустил фискальный модуль или не работает. Повторите через несколько минут.',
    'epos.clock': 'Часы компьютера идут неверно, и фискальный модуль не выдаёт чеки. Поставьте точное время.',
    'epos.system': 'В фискальном модуле E-POS системная ошибка. Перезапустите его и повторите.',
    'epos.no-app': '{app} для этого магазина не подключён. Выберите другой способ оплаты.',
    'epos.vat-6': 'Магазину нельзя продавать с НДС 6 %. Исправьте ставку в карточке товара.',
    'epos.no-cash': 'Эти товары нельзя продавать за наличные. Выберите другой способ оплаты.',
  },
  uz: {
    'uzpos-client.payment-failed-error': 'Ilova orqali toʻlov oʻtmadi. {msg}',

    'epos.no-answer':
      'E-POS fiskal moduli javob bermayapti. U shu kompyuterda ishga tushirilganini tekshiring va takrorlang.',
    'epos.http-error': 'E-POS fiskal moduli xato bilan javob berdi. Uni qayta ishga tushiring va takrorlang.',
    'epos.registered': 'Chek roʻyxatga olindi, lekin E-POS moduli uning raqamini aytmadi. Uni yana urish shart emas.',
    'epos.unknown':
      'E-POS fiskal moduli rad etdi, sababi kassaga nomaʼlum. Takrorlang. Yordam bermasa, E-POS qoʻllab-quvvatlashiga qoʻngʻiroq qiling: modul javobi kassa jurnalida yozilgan.',
    'epos.field':
      'Chekdagi tovarda fiskal modul uchun maʼlumot yetishmaydi. Tovarlarni yangilang va uni chekka qayta qoʻshing.',
    'epos.shift-is-open': 'Fiskal modulda smena allaqachon ochiq.',
    'epos.shift-is-closed': 'Fiskal modulda smena ochilmagan.',
    'epos.shift-is-empty': 'Bu smenada hali chek yoʻq.',
    'epos.class-code':
      'Chekdagi tovarning MXIK kodi notoʻgʻri. Uni tovar kartasida tuzating, tovarlarni yangilang va chekka qayta qoʻshing.',
    'epos.balance': 'Xaridorning hisobida pul yetarli emas. U boshqa usulda toʻlasin.',
    'epos.unit-code': 'Chekdagi tovarning oʻlchov birligi kodi notoʻgʻri. Uni tovar kartasida tuzating.',
    'epos.package-code': 'Chekdagi tovarning qadoq kodi notoʻgʻri. Uni tovar kartasida tuzating.',
    'epos.fiscal-sign': 'Soliq idorasi qaytarilayotgan chekni topmadi.',
    'epos.token':
      'E-POS fiskal moduli bu kassani qabul qilmadi: sozlamalarda token (tokenEPOS) yoʻq yoki u notoʻgʻri. Buni kassani sozlagan odamga koʻrsating.',
    'epos.code-expired': 'Xaridorning QR-kodi eskirgan. U yangisini koʻrsatsin.',
    'epos.code-wrong': 'Xaridorning kodi mos kelmadi. U ilovani qayta ochib, yangi kod koʻrsatsin.',
    'epos.access': 'Soliq serveri fiskal modulni kiritmadi yoki ishlamayapti. Bir necha daqiqadan keyin takrorlang.',
    'epos.clock': 'Kompyuter soati notoʻgʻri, fiskal modul chek bermayapti. Aniq vaqtni qoʻying.',
    'epos.system': 'E-POS fiskal modulida tizim xatosi. Uni qayta ishga tushiring va takrorlang.',
    'epos.no-app': '{app} bu doʻkon uchun ulanmagan. Boshqa toʻlov usulini tanlang.',
    'epos.vat-6': 'Doʻkonga 6 % QQS bilan sotish mumkin emas. Stavkani tovar kartasida tuzating.',
    'epos.no-cash': 'Bu tovarlarni naqd pulga sotib boʻlmaydi. Boshqa toʻlov usulini tanlang.',
  },
});
