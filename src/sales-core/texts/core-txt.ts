/*
 * Holds the Russian and Uzbek wording that a shop's till shows around a sale: the first loading of
 * shop data, connection and sync status, signing in again, database recovery, shift opening and
 * closing, drawer cash and signing out. Both languages go to `createTxt` in one object, and the
 * result is exported as `coreTxt`. The two tables carry the same keys and the same placeholder
 * names, so a caller can pass one set of values whichever language is shown. Nothing is computed
 * here: sums, counts and names arrive through the placeholders, and choosing the right message for
 * a situation is left to the caller.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Change a key or a placeholder name in both languages together; only word order may differ, so 3
 * of 10 reads "3 из 10" in Russian and "10 dan 3" in Uzbek. Russian counts need plural branches: 1
 * takes `one`, 3 takes `few`, 5 falls to `other`, and 21 takes `one` again, while Uzbek keeps one
 * form after the number. In `documents.refused`, `others` equal to 0 prints nothing and 2 adds "и
 * ещё 2". `{reason}` and `{named}` touch the word before them, so their values must bring their
 * own leading space or punctuation. Texts starting in lower case, such as `paying`, read as the
 * continuation of a longer message.
 */
export const coreTxt = createTxt({
  ru: {
    'entering.title': 'Загружаем данные магазина',
    'entering.first-time': 'В первый раз это займёт минуту. Потом касса откроется сразу.',
    'entering.send_data': 'Отправляем документы',
    'entering.remote_settings': 'Настройки магазина',
    'entering.product_folders': 'Группы товаров',
    'entering.assortment': 'Товары',
    'entering.gtins': 'Штрихкоды',
    'entering.counterparties': 'Покупатели',
    'entering.discounts': 'Скидки',
    'entering.customer_orders': 'Заказы',
    'entering.progress': '{done} из {total}',
    'entering.no-cashiers': 'В этой точке продаж нет кассиров. Добавьте кассира в сервисе и повторите.',
    'entering.retry': 'Повторить',
    'entering.sign-out': 'Войти под другим именем',

    'status.online': 'На связи',
    'status.offline': 'Нет связи: продавайте, всё отправится позже',
    'status.syncing': 'Обновляем данные',
    'status.syncing-progress': 'Обновляем данные: {done} из {total}',
    'status.outdated': 'Данные магазина не обновились: касса продаёт по прежним и скоро попробует снова',
    'status.shift': 'Смена № {number}',
    'status.no-shift': 'Смена закрыта',

    'relogin.text': 'Продавать можно, но данные не уходят в сервис, пока вы не войдёте снова.',
    'relogin.button': 'Войти снова',
    'relogin.first': 'Вход устарел. Войдите снова: кнопка внизу экрана.',
    'relogin.other-account': 'Войдите как {username}. Чтобы сменить учётную запись, сначала выйдите из этой.',

    'preparing.update': 'Готовим данные для новой версии кассы',
    'preparing.rescue': 'Восстанавливаем данные кассы после сбоя',
    'preparing.percent': 'Готово {percent}%. Не выключайте компьютер.',
    'database.rescued':
      'База данных кассы была повреждена. Касса начала новую, загружает товары заново и перенесла {documents, plural, one {# документ} few {# документа} other {# документов}} для сервиса. Сообщите в поддержку: старая база сохранена.',
    'database.missing':
      'База данных кассы пропала, и касса начала новую. Чеки, которые не успели уйти в сервис, были в старой. Сообщите в поддержку.',

    'buyer.refused':
      'Сервис не принял нового покупателя {name}{reason}. Продавать ему можно, а его долг ждёт в кассе. Исправьте в сервисе то, что мешает: касса отправит покупателя ещё раз.',
    'documents.refused':
      'Сервис не принял {count, plural, one {# документ} few {# документа} other {# документов}}{named}{others, plural, =0 {} other { и ещё #}}. Продавать можно; сообщите в поддержку. В истории они отмечены.',

    'register.missing-title': 'ККТ не подключена',
    'register.missing-text': 'Без неё чек не напечатать. Подключите её в настройках: товары в чеке останутся.',
    'register.connect': 'Подключить',
    'register.later': 'Не сейчас',

    paying: 'сначала закончите оплату.',

    'shift.opening-deposit': 'Внесение при открытии смены',
    'shift.deposit-waits':
      'Внесение {sum} касса запишет сама, как только ККТ это позволит. Ещё раз его вводить не нужно.',
    'shift.closing-payout': 'Выплата при закрытии смены',
    'shift.closing-rest': 'в кассе осталось {sum}',
    'shift.paid-out': 'Вы уже забрали {sum}?',
    'shift.paid-out-text':
      'В прошлый раз смена не закрылась, но выплата на эту сумму проведена. Второй раз проводить её не нужно.',
    'shift.paid-out-once': 'Да, только закрыть смену',
    'shift.paid-out-again': 'Забрать ещё {sum}',
    'shift.has-paid-out': 'Смена ещё открыта, но {sum} вы уже забрали. Второй раз вводить эту сумму не нужно.',
    'shift.payout-missing': 'Смена ещё открыта, выплата {sum} не проведена. Закрывая смену, введите эту сумму ещё раз.',
    'shift.drawer-changed': 'В кассе теперь {sum}. Введите сумму ещё раз.',
    'shift.unpaid': 'В чеке неоплаченный товар',
    'shift.unpaid-text':
      'Там {count, plural, one {# позиция} few {# позиции} other {# позиций}}. Если покупатель ждёт, сначала закончите чек.',
    'shift.unpaid-leaves': 'Если закрыть смену, чек очистится.',
    'shift.to-receipt': 'Вернуться к чеку',
    'shift.close-unpaid': 'Закрыть смену',
    'shift.is-closed': 'Сначала откройте смену.',
    'shift.cut-off': 'Смена № {number} ещё открыта',
    'shift.cut-off-text': 'Касса выключилась, когда вы закрывали смену: отчёта о закрытии нет.',
    'shift.cut-off-paid': 'Выплата {sum} уже проведена.',
    'shift.cut-off-unpaid': 'Выплата {sum} не проведена: касса проведёт её и закроет смену.',
    'shift.old-notice': 'Смена открыта больше суток. Закройте её, пока нет покупателей.',
    'shift.to-shift': 'Перейти к смене',
    'shift.too-old': 'Смена открыта больше суток',
    'shift.too-old-text':
      'ККТ не напечатает ни одного чека, пока её не закрыть. Закроем её и сразу откроем новую: деньги останутся в ящике, чек на экране не пропадёт.',
    'shift.too-old-figures':
      'Сегодняшние деньги попадут во вчерашние итоги. Закроем её и сразу откроем новую: деньги останутся в ящике, чек на экране не пропадёт.',
    'shift.close-old': 'Закрыть и продолжить',
    'shift.not-now': 'Не сейчас',
    'shift.too-old-refused': 'смена открыта больше суток. Закройте её, чтобы работать дальше.',
    'shift.card-unclear':
      'сначала закончите оплату или возврат по карте на {sum}. Если неизвестно, прошла ли операция, найдите её в журнале терминала.',
    'shift.unchanged': 'ККТ приняла команду, но смена на ней не изменилась. Посмотрите на ленту и повторите.',
    'shift.was-cash-in-printed': 'Вышел ли чек на внесение {sum}?',
    'shift.was-cash-out-printed': 'Вышел ли чек на выплату {sum}?',
    'shift.look-at-paper': 'Связь с ККТ прервалась, и касса не знает, проведена ли эта сумма. Посмотрите на ленту.',
    'shift.same-before': 'Чеков на эту сумму за смену должно быть {count}, считая этот.',
    'shift.printed': 'Да, чек есть',
    'shift.not-printed': 'Нет, чека нет',
    'shift.cash-in-done': 'Внесение {sum} проведено. Второй раз вводить его не нужно.',
    'shift.cash-in-lost': 'Внесение {sum} не проведено. Введите его ещё раз.',
    'shift.cash-out-done': 'Выплата {sum} проведена. Второй раз вводить её не нужно.',
    'shift.cash-out-lost': 'Выплата {sum} не проведена. Введите её ещё раз.',
    'shift.cash-unclear': 'Не ясно, проведена ли последняя сумма. Посмотрите на ленту ККТ и повторите.',

    'drawer.count': 'Сколько денег уже лежит в ящике?',
    'drawer.why': 'Эта касса считает их впервые. Дальше она будет знать сумму сама. Чек на неё не печатается.',
    'drawer.counted': 'Записать',
    'drawer.too-little': 'в кассе только {sum}. Если денег больше, сначала внесите их.',
    'drawer.unbooked': 'ККТ насчитала в ящике только {sum}',
    'drawer.unbooked-text':
      'Остальное принято без неё, например на другой ККТ. Чтобы провести выплату, она сначала напечатает внесение {sum}. Класть в ящик ничего не нужно.',
    'drawer.book': 'Напечатать',

    'sign-out.unsent':
      'Сервис ещё не получил {count, plural, one {# документ} few {# документа} other {# документов}}: всё уйдёт, когда здесь снова войдут в эту учётную запись.',
    'sign-out.unfinished': 'Оплата или возврат на {sum} не завершены: сначала закончите их.',
    'sign-out.shift': 'Смена № {number} открыта: сначала закройте её.',
  },
  uz: {
    'entering.title': 'Doʻkon maʼlumotlari yuklanmoqda',
    'entering.first-time': 'Birinchi marta bir daqiqa ketadi. Keyin kassa darhol ochiladi.',
    'entering.send_data': 'Hujjatlar yuborilmoqda',
    'entering.remote_settings': 'Doʻkon sozlamalari',
    'entering.product_folders': 'Tovar guruhlari',
    'entering.assortment': 'Tovarlar',
    'entering.gtins': 'Shtrix-kodlar',
    'entering.counterparties': 'Xaridorlar',
    'entering.discounts': 'Chegirmalar',
    'entering.customer_orders': 'Buyurtmalar',
    'entering.progress': '{total} dan {done}',
    'entering.no-cashiers': 'Bu savdo nuqtasida kassir yoʻq. Xizmatda kassir qoʻshing va takrorlang.',
    'entering.retry': 'Takrorlash',
    'entering.sign-out': 'Boshqa nom bilan kirish',

    'status.online': 'Aloqada',
    'status.offline': 'Aloqa yoʻq: sotavering, hammasi keyin yuboriladi',
    'status.syncing': 'Maʼlumotlar yangilanmoqda',
    'status.syncing-progress': 'Maʼlumotlar yangilanmoqda: {total} dan {done}',
    'status.outdated': 'Doʻkon maʼlumotlari yangilanmadi: kassa avvalgilari boʻyicha sotadi va tez orada qayta urinadi',
    'status.shift': '{number}-smena',
    'status.no-shift': 'Smena yopiq',

    'relogin.text': 'Sotish mumkin, lekin qayta kirmaguningizcha maʼlumotlar xizmatga yuborilmaydi.',
    'relogin.button': 'Qayta kirish',
    'relogin.first': 'Kirish muddati tugagan. Qayta kiring: tugma ekran pastida.',
    'relogin.other-account': '{username} sifatida kiring. Hisobni almashtirish uchun avval bu hisobdan chiqing.',

    'preparing.update': 'Kassaning yangi versiyasi uchun maʼlumotlar tayyorlanmoqda',
    'preparing.rescue': 'Nosozlikdan keyin kassa maʼlumotlari tiklanmoqda',
    'preparing.percent': '{percent}% tayyor. Kompyuterni oʻchirmang.',
    'database.rescued':
      'Kassa maʼlumotlar bazasi buzilgan edi. Kassa yangisini boshladi, tovarlarni qaytadan yuklamoqda va xizmat uchun {documents} ta hujjatni koʻchirdi. Qoʻllab-quvvatlashga xabar bering: eski baza saqlangan.',
    'database.missing':
      'Kassa maʼlumotlar bazasi yoʻqolgan, kassa yangisini boshladi. Xizmatga yuborilmagan cheklar eskisida edi. Qoʻllab-quvvatlashga xabar bering.',

    'buyer.refused':
      'Xizmat yangi xaridor {name}ni qabul qilmadi{reason}. Unga sotish mumkin, qarzi esa kassada kutmoqda. Xalaqit berayotgan narsani xizmatda tuzating: kassa xaridorni yana yuboradi.',
    'documents.refused':
      'Xizmat {count} ta hujjatni qabul qilmadi{named}{others, plural, =0 {} other { va yana # ta}}. Sotish mumkin; qoʻllab-quvvatlashga xabar bering. Tarixda ular belgilangan.',

    'register.missing-title': 'KKT ulanmagan',
    'register.missing-text': 'Usiz chek chop etilmaydi. Uni sozlamalarda ulang: chekdagi tovarlar saqlanadi.',
    'register.connect': 'Ulash',
    'register.later': 'Hozir emas',

    paying: 'avval toʻlovni yakunlang.',

    'shift.opening-deposit': 'Smena ochilganda kiritish',
    'shift.deposit-waits':
      'KKT imkon bergan zahoti kassa {sum} kiritilganini oʻzi yozadi. Uni qaytadan kiritish shart emas.',
    'shift.closing-payout': 'Smena yopilganda chiqarish',
    'shift.closing-rest': 'kassada {sum} qoldi',
    'shift.paid-out': '{sum} allaqachon olinganmi?',
    'shift.paid-out-text':
      'Oʻtgan safar smena yopilmadi, lekin shu summa chiqarilgan. Uni ikkinchi marta oʻtkazish shart emas.',
    'shift.paid-out-once': 'Ha, faqat smenani yopish',
    'shift.paid-out-again': 'Yana {sum} olish',
    'shift.has-paid-out':
      'Smena hali ochiq, lekin {sum} allaqachon olingan. Bu summani ikkinchi marta kiritish shart emas.',
    'shift.payout-missing': 'Smena hali ochiq, {sum} chiqarilmadi. Smenani yopganda uni qaytadan kiriting.',
    'shift.drawer-changed': 'Kassada endi {sum}. Summani qayta kiriting.',
    'shift.unpaid': 'Chekda toʻlanmagan tovar bor',
    'shift.unpaid-text': 'Unda {count} ta pozitsiya bor. Xaridor kutayotgan boʻlsa, avval chekni tugating.',
    'shift.unpaid-leaves': 'Smena yopilsa, chek tozalanadi.',
    'shift.to-receipt': 'Chekka qaytish',
    'shift.close-unpaid': 'Smenani yopish',
    'shift.is-closed': 'Avval smenani oching.',
    'shift.cut-off': '{number}-smena hali ochiq',
    'shift.cut-off-text': 'Smenani yopayotganingizda kassa oʻchib qoldi: yopish hisoboti yoʻq.',
    'shift.cut-off-paid': '{sum} allaqachon chiqarilgan.',
    'shift.cut-off-unpaid': '{sum} chiqarilmagan: kassa uni chiqaradi va smenani yopadi.',
    'shift.old-notice': 'Smena bir sutkadan koʻp ochiq. Xaridorlar yoʻqligida uni yoping.',
    'shift.to-shift': 'Smenaga oʻtish',
    'shift.too-old': 'Smena bir sutkadan koʻp ochiq',
    'shift.too-old-text':
      'U yopilmaguncha KKT birorta ham chek chop etmaydi. Uni yopamiz va darhol yangisini ochamiz: pul qutida, chek ekranda qoladi.',
    'shift.too-old-figures':
      'Bugungi pul kechagi yakunlarga tushadi. Uni yopamiz va darhol yangisini ochamiz: pul qutida, chek ekranda qoladi.',
    'shift.close-old': 'Yopish va davom etish',
    'shift.not-now': 'Hozir emas',
    'shift.too-old-refused': 'smena bir sutkadan koʻp ochiq. Davom etish uchun uni yoping.',
    'shift.card-unclear':
      'avval {sum} summadagi karta toʻlovini yoki qaytarishni yakunlang. Amal oʻtgan-oʻtmagani nomaʼlum boʻlsa, uni terminal jurnalidan toping.',
    'shift.unchanged': 'KKT buyruqni qabul qildi, lekin undagi smena oʻzgarmadi. Lentaga qarang va takrorlang.',
    'shift.was-cash-in-printed': '{sum} kiritish cheki chiqdimi?',
    'shift.was-cash-out-printed': '{sum} chiqarish cheki chiqdimi?',
    'shift.look-at-paper': 'KKT bilan aloqa uzildi va kassa bu summa oʻtganini bilmaydi. Lentaga qarang.',
    'shift.same-before': 'Smenada shu summadagi cheklar shu bilan birga {count} ta boʻlishi kerak.',
    'shift.printed': 'Ha, chek bor',
    'shift.not-printed': 'Yoʻq, chek yoʻq',
    'shift.cash-in-done': '{sum} kiritildi. Uni ikkinchi marta kiritish shart emas.',
    'shift.cash-in-lost': '{sum} kiritilmadi. Uni qaytadan kiriting.',
    'shift.cash-out-done': '{sum} chiqarildi. Uni ikkinchi marta kiritish shart emas.',
    'shift.cash-out-lost': '{sum} chiqarilmadi. Uni qaytadan kiriting.',
    'shift.cash-unclear': 'Oxirgi summa oʻtgani nomaʼlum. KKT lentasiga qarang va takrorlang.',

    'drawer.count': 'Qutida hozir qancha pul bor?',
    'drawer.why': 'Bu kassa uni birinchi marta sanamoqda. Keyin summani oʻzi biladi. Bunga chek chop etilmaydi.',
    'drawer.counted': 'Yozib qoʻyish',
    'drawer.too-little': 'kassada faqat {sum} bor. Pul koʻproq boʻlsa, avval uni kiriting.',
    'drawer.unbooked': 'KKT hisobida qutida faqat {sum} bor',
    'drawer.unbooked-text':
      'Qolgani usiz, masalan boshqa KKTda qabul qilingan. Pulni chiqarish uchun u avval {sum} kiritish chekini chop etadi. Qutiga hech narsa solish kerak emas.',
    'drawer.book': 'Chop etish',

    'sign-out.unsent': 'Xizmat hali {count} ta hujjatni olmadi. Ular shu yerda bu hisobga qayta kirilganda yuboriladi.',
    'sign-out.unfinished': '{sum} summadagi toʻlov yoki qaytarish tugallanmagan: avval uni yakunlang.',
    'sign-out.shift': '{number}-smena ochiq: avval uni yoping.',
  },
});
