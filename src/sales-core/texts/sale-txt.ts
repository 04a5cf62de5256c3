import { createTxt } from '#shared/texts/texts.ts';

/** What the cashier reads while a sale is paid, and when something has come in between. */
export const saleTxt = createTxt({
  ru: {
    'sale.checking-marks':
      'Проверяем {count, plural, one {# код маркировки} few {# кода маркировки} other {# кодов маркировки}}',
    'sale.at-terminal':
      'Дальше на терминале: покупатель прикладывает карту. Прервать можно кнопкой отмены на терминале.',
    'sale.at-kaspi':
      'Дальше на терминале: покупатель прикладывает карту или сканирует код Kaspi QR. Прервать можно кнопкой отмены на терминале.',
    'sale.reaching-terminal': 'Связываемся с терминалом. Это займёт не больше нескольких секунд.',
    'sale.terminal-silent':
      'Терминал не отвечает. Проверьте его кабель и сеть: касса спрашивает его снова. Чем кончилась операция, видно на его экране.',
    'sale.terminal-busy': 'Терминал сверяет итоги прошлой смены',
    'sale.finding-out': 'Узнаём, прошла ли оплата на {sum}. Не принимайте её ещё раз.',
    'sale.finding-out-return': 'Узнаём, вернулись ли на карту {sum}. Не отдавайте их ещё раз.',
    'sale.cancel-there': 'Прервать можно кнопкой отмены на терминале.',
    'sale.printing': 'Печатаем чек',
    'sale.recording': 'Записываем продажу',
    'sale.may-be-printing': 'ККТ не ответила. Она может ещё печатать чек: ждём до 30 секунд.',
    'sale.left-open':
      'Операция на {sum} не закончена: касса ждёт, пока ответит ККТ. Не проводите её ещё раз. Товары можно сканировать.',
    'sale.finish-first': 'Сначала завершите предыдущую оплату.',
    'sale.finish-before-disconnect':
      'Оплата картой не завершена: только этот терминал знает, списались ли деньги. Завершите её на странице продажи.',
    'sale.not-paid': 'Оплата не прошла: деньги не приняты.',
    'sale.named': 'Чек «{name}».',
    'sale.named-at': 'Чек «{name}» от {time}.',
    'sale.at': 'Чек от {time}.',
    'sale.given-back': 'На карту вернулись {sum}. Чек не продан: его можно оплатить ещё раз.',
    'advance.reason': 'Причина',
    'sale.sum-changed': 'Было {before}, теперь {now}: сервис не отвечает, сумму посчитала касса.',
    'sale.points-changed':
      'Спишется {count, plural, one {# балл} few {# балла} other {# баллов}}, а не {promised}: больше списать нельзя. К оплате {now}.',
    'sale.order-sold': 'Заказ {name} уже продан в другой кассе. Если он в чеке, очистите чек.',
    'sale.order-gone': 'Сервис не находит заказ {name}',
    'sale.order-gone-text':
      'Возможно, его удалили, а предоплату вернули. Узнайте это, прежде чем продавать: предоплата вычтется из суммы чека.',
    'sale.order-gone-yes': 'Заказ в силе, продать',
    'sale.order-gone-no': 'Не продавать',
    'sale.order-left': 'Заказ {name} не продан. Если его удалили, очистите чек.',
    'sale.prepaid-changed': 'Предоплата заказа изменилась: была {before}, теперь {now}.',
    'sale.order-changed': 'Заказ изменился, теперь в нём: {goods}.',
    'sale.ordered-goods': '{goods} на {sum}',
    'sale.order-unsold': 'После оплаты заказ закроется, а этого в чеке нет: {goods}',
    'sale.changed': 'Чек изменился, когда его оплата была уже открыта.',
    'sale.mark-refused': '{name}: {description}. Уберите товар из чека.',
    'sale.keg-refused': '{name}: {description}. Выберите другую кегу.',
    'sale.too-cheap': '{name}: {description}. Уменьшите скидку.',
    'sale.sold-before': '{name}: эта упаковка уже продана',
    'sale.sold-before-text':
      'Касса продала её по этому чеку и назад не принимала. Если её отсканировали по ошибке, уберите товар из чека.',
    'sale.sold-before-yes': 'Продать ещё раз',
    'sale.sold-before-no': 'Не продавать',
    'sale.mark-missing': 'код маркировки не отсканирован',
    'sale.only-whole': 'с этой ККТ упаковку можно продать только целиком',
    'sale.keg-missing': '{name}: не выбрана кега. Откройте товар в чеке и выберите её.',
    'sale.mark-refused-default': 'код маркировки нельзя продать',
    'sale.broken-off': 'Касса не смогла записать продажу. Нажмите «Продолжить»: она проверит, что уже сделано.',
    'strange-sale.title': 'Не завершена операция на {sum} от {time}',
    'strange-sale.text':
      'Её начала другая версия кассы, и эта не знает, чем она кончилась. Обновите кассу: операция сохранена и будет завершена. До этого проверьте по чекам, заплатил ли покупатель.',
    'strange-sale.seen': 'Понятно',
    'owed.title': 'Верните покупателю {sum}',
    'owed.text':
      'Он заплатил по QR-коду, но эти деньги не вошли ни в один чек. Верните их через банк или наличными. Если его уже нет у кассы, передайте номер операции тому, кто вернёт деньги.',
    'owed.whose': 'Может быть, это не тот покупатель, который сейчас у кассы: QR-код показали {time}.',
    'owed.whose-receipt':
      'Может быть, это не тот покупатель, который сейчас у кассы: QR-код показали {time}, а товары продали по чеку {receipt}.',
    'owed.whose-return': 'Возврат № {receipt} от {time}: {whose}.',
    'owed.return-text':
      'Он платил по QR-коду, и касса не может отправить эти деньги. Верните их в приложении или личном кабинете банка, который принял оплату. Возврат товара уже записан.',
    'owed.card-title': 'Верните на карту {sum}',
    'owed.card-text': 'Касса только записала этот возврат: деньги верните в меню терминала, которым платил покупатель.',
    'owed.module-text':
      'Касса только записала этот возврат: сделайте его в программе E-POS, и деньги вернутся в приложение, которым платил покупатель.',
    'owed.operation': 'Операция {id}',
    'owed.given-back': 'Деньги возвращены',
    'owed.not-yet': 'Ещё не возвращены',
    'cash-left.title': 'Верните покупателю {sum} наличными',
    'cash-left.text': 'Эти деньги покупатель уже дал, а чек ими не оплачен.',
    'cash-left.debt-text':
      'Покупатель дал их за свой долг, а долг ими не погашен. Если он сейчас платит дальше, не возвращайте: касса их зачтёт.',
    'cash-left.deposit-text':
      'Покупатель дал их в счёт будущих покупок, а касса их не записала. Если он вносит их снова, ответьте «Деньги возвращены» и примите их заново.',
    'card-left.title': 'Списались ли с карты {sum} на отдельном терминале?',
    'card-left.text':
      'Чек этой картой не оплачен. Посмотрите чек терминала: если деньги списались, отмените там операцию.',
    'paid-already.title': 'Покупатель уже заплатил по QR',
    'paid-already.receipt': 'Чек {receipt} на {sum} оплачен по QR-коду.',
    'paid-already.cash': 'Верните ему наличные: {sum}.',
    'paid-already.text': 'Не берите за этот чек других денег, а если уже взяли, верните их.',
    'owed.way': 'Как вернули {sum}?',
    'owed.way-text': 'Наличные касса запишет как выплату: вечером деньги в ящике сойдутся.',
    'owed.in-cash': 'Наличными из кассы',
    'owed.without-cash': 'Без наличных',
    'owed.reason': 'Возврат оплаты {id}',
    'owed.not-booked': 'Выплата {sum} не записана',
    'finished.sale': 'Продажа на {sum} от {time} завершена',
    'finished.sale-text':
      'Касса закрылась посреди этой продажи, а теперь довела её до конца. Не пробивайте её ещё раз.',
    'finished.return': 'Возврат на {sum} от {time} завершён',
    'finished.return-text':
      'Касса закрылась посреди этого возврата, а теперь довела его до конца. Не возвращайте деньги ещё раз.',
    'finished.debt': 'Погашение долга на {sum} от {time} завершено',
    'finished.debt-text':
      'Касса закрылась, когда покупатель платил долг, а теперь записала его оплату. Не берите эти деньги ещё раз.',
    'finished.deposit': 'Аванс на {sum} от {time} принят',
    'finished.deposit-text':
      'Касса закрылась, когда покупатель вносил аванс, а теперь записала его. Не берите эти деньги ещё раз.',
    'finished.take-cash': 'Только возьмите {sum} наличными, если ещё не взяли.',
    'finished.give-cash': 'Только отдайте {sum} наличными, если ещё не отдали.',
    'finished.change': 'Сдача покупателю: {sum}.',
    'finished.seen': 'Понятно',
    'late.taken': 'С карты всё-таки списались {sum}',
    'late.taken-when': 'Оплата от {time} прошла, когда касса её уже не ждала.',
    'late.taken-text':
      'Если чек ещё не оплачен, оплатите его картой: касса засчитает эти деньги и второй раз их не спишет. Товары, которые добавили в чек после той оплаты, сначала уберите и продайте отдельно. Если покупатель заплатил иначе, верните их в меню терминала.',
    'late.taken-twice':
      'Покупатель заплатил иначе: товары продали по чеку {receipt}. Верните ему эти деньги в меню терминала. Может быть, у кассы уже другой покупатель: за его чек они не идут.',
    'late.taken-aside':
      'Этот чек отложен {time}. Продолжите его и выберите оплату картой: касса засчитает эти деньги и второй раз их не спишет. За чек другого покупателя они не идут.',
    'late.taken-back': 'Деньги возвращены',
    'late.given': 'На карту всё-таки вернулись {sum}',
    'late.given-when': 'Возврат от {time} прошёл, когда касса его уже не ждала.',
    'late.given-text':
      'Если возврат ещё не закончен, верните деньги на карту: касса засчитает их и второй раз не отправит. Товары, которые добавили после того возврата, сначала уберите и верните отдельно. Если вы уже выдали их наличными, попросите их назад.',
    'late.given-twice':
      'Деньги за эти товары вернули и иначе, по чеку {receipt}: попросите лишние назад. Может быть, у кассы уже другой покупатель.',
    'late.given-aside':
      'Этот возврат отложен {time}. Продолжите его и верните деньги на карту: касса засчитает их и второй раз не отправит.',
    'late.finish-aside': 'Не закрывать смену',
    'late.given-back': 'Деньги получены назад',
    'late.not-yet': 'Ещё нет',
    'late.maybe-taken': 'С карты могли списаться {sum}',
    'late.maybe-given': 'На карту могли вернуться {sum}',
    'late.see-slip':
      'Об операции от {time} кассир сказал, что она не прошла, а терминал напечатал этот слип. Проверьте, не она ли это.',
    'late.undone-text': 'Чек остался проданным, а деньги за него вернулись: возьмите их у покупателя ещё раз.',
    'late.checked': 'Проверено',
    'totals.title': 'Сравните итоги терминала с кассой',
    'totals.of-shift': 'Сравните итоги терминала с кассой: смена № {number}',
    'totals.of-shifts': 'Сравните итоги терминала с кассой: смены № {numbers}',
    'totals.time': 'Время: {from} – {to}.',
    'totals.ours': 'С прошлой сверки картами по кассе прошло {sum}. А на слипе терминала?',
    'totals.ours-at-bank': 'С начала смены картами по кассе прошло {sum}. А в отчёте банка?',
    'totals.back':
      'По кассе это оплаты {taken} минус возвраты {back}. Если на слипе или в отчёте возвраты не вычтены, сравните суммы по отдельности.',
    'totals.shared':
      'Терминалом пользовались и в другой учётной записи или точке продаж. Сложите слипы обеих смен и сравните с оплатами картой за обе, прежде чем возвращать или просить деньги.',
    'totals.same': 'Столько же: всё в порядке, никому ничего не возвращайте.',
    'totals.same-unclear': 'Столько же: ошибки могли погасить друг друга, найдите эти операции в журнале терминала.',
    'totals.more': 'Больше: с покупателя взяли лишнее, верните ему разницу в меню терминала.',
    'totals.elsewhere':
      'Но {sum} записаны как «Картой на отдельном терминале». Если эти деньги на самом деле прошли здесь, они за товар: не возвращайте их.',
    'totals.less': 'Меньше: покупатель не заплатил или получил деньги дважды, попросите у него разницу.',
    'totals.owed':
      'Среди них {sum}, которые списались с опозданием. Их ещё нужно вернуть покупателю: об этом касса спросит отдельно.',
    'totals.answers': 'Разница равна одной или нескольким операциям, о которых сказал только кассир:',
    'totals.taken': '• {time}, оплата {sum}: «{answer}»',
    'totals.given': '• {time}, возврат {sum}: «{answer}»',
    'totals.recorded': '• {time}, возврат {sum}: записан, деньги возвращают в меню терминала',
    'totals.undone': '• {time}, отмена оплаты {sum}: «{answer}»',
    'late.is-taken-here': 'Прошла оплата от {time}, которую касса уже не ждала. Она за чек, который сейчас на экране?',
    'late.is-given-here':
      'Прошёл возврат от {time}, которого касса уже не ждала. Он за товары, которые сейчас на экране?',
    'late.is-on-slip': 'Если это она, и за чек, который сейчас на экране, касса засчитает эти деньги.',
    'late.other-sum':
      'Если эти деньги за чек на экране, проведите по карте ровно {sum}: касса засчитает их и операцию не повторит. Остальное проведите наличными или отдельным чеком. Если так не выходит, отмените ту операцию в меню терминала и ответьте «Нет».',
    'late.by-card': 'Да, проведу по карте',
    'late.sold': 'Карта оплатила {sum}: чек готов.',
    'late.exact-taken': 'Карта уже оплатила {sum}. Наличные не берите: проведите эту сумму по карте.',
    'late.exact-given': 'На карту уже вернулись {sum}. Наличные не давайте: проведите эту сумму по карте.',
    'late.count': 'Да, засчитать',
    'late.other': 'Нет, за другой чек',
    'late.was-taken': 'Списались ли всё-таки с карты {sum}?',
    'late.was-given': 'Вернулись ли всё-таки на карту {sum}?',
    'late.look': 'Об операции от {time} терминал кассе не скажет: посмотрите в телефоне покупателя.',
    'late.look-count':
      'Если она прошла, касса засчитает её за чек на экране и не повторит. Если у кассы уже другой покупатель, ответьте «Нет, не прошла».',
    'open-code.title': 'Заплатил ли покупатель {sum} по QR-коду?',
    'open-code.text':
      'Код от {time} не удалось отменить, и неизвестно, оплачен ли он. Посмотрите в телефоне покупателя, прежде чем брать другие деньги.',
    'open-code.of-another': 'Если у кассы уже другой покупатель, ответьте «Нет, не заплатил».',
    'open-code.paid': 'Да, заплатил',
    'open-code.not-paid': 'Нет, не заплатил',
    'open-code.unconfirmed': 'Банк не подтвердил оплату {sum} по QR-коду',
    'open-code.unconfirmed-text':
      'Код показали {time}, и кассир видел, что покупатель заплатил. Чека нет: он ждёт в меню «Отложенные чеки» и удалится вместе со сменой. Если деньги не пришли, возьмите их до того с покупателя иначе.',
    'open-code.unrecorded': '{sum} по QR-коду ещё не записано',
    'open-code.unrecorded-text':
      'Покупатель заплатил, но банк этого ещё не подтвердил. Если закрыть смену сейчас, касса сама запишет эту продажу в следующую.',
    'open-code.wait': 'Подождать',
    'paid-code.title': 'По QR-коду заплатили {sum}, а продажа не записана',
    'paid-code.text':
      'Код показали {time}. Если покупатель забирает эти товары и не заплатил за них иначе, запишите продажу: она начнётся, когда на экране не будет другого чека.',
    'paid-code.new-shift': 'Смена закрыта: чтобы записать продажу, касса откроет новую.',
    'paid-code.sell': 'Записать продажу',
    'paid-code.give-back': 'Вернуть деньги',
    'paid-code.whose': 'Это тот покупатель, который платил по QR-коду {time}?',
    'paid-code.whose-text':
      'За такие же товары он уже заплатил {sum}. Касса запишет эту продажу сама, когда узнает об оплате: второй раз платить не нужно. Если у кассы уже другой покупатель, его это не касается.',
    'sale.no-terminal': 'Терминал не подключён.',
    'sale.no-token': 'Код из приложения покупателя не прочитан. Отсканируйте его ещё раз.',
    'sale.no-shift': 'Смена не открыта.',
    'sale.gift-card-spent':
      'На подарочной карте уже не хватает денег: ими заплатили на другой кассе. Уберите карту или проверьте её ещё раз.',
    'sale.gift-card-unchecked':
      'Нет связи: подарочную карту сейчас не проверить. Уберите её и возьмите оплату другим способом.',
    'sale.prepaid-too-much':
      'Заранее оплачено на {sum} больше. Продайте заказ целиком («Заказы» → «Продать»), а потом оформите возврат ненужных товаров.',

    'money.was-taken': 'Списались ли с карты {sum}?',
    'money.was-given': 'Вернулись ли на карту {sum}?',
    'money.silent': 'Терминал молчит: посмотрите на его экран.',
    'money.look': 'Посмотрите на слип и экран терминала.',
    'money.may-wait': 'Не видно? Закройте окно: чек подождёт.',
    'money.old-slip': 'Терминал помнит только прошлую операцию. Посмотрите на его экран.',
    'money.refused': 'Терминал отказал: «{advice}». Проверьте по слипам, не вернулись ли деньги раньше.',
    'money.yes': 'Да, операция прошла',
    'money.no': 'Нет, не прошла',
    'money.maybe-taken':
      'Оплата картой не засчитана. Если деньги всё-таки спишутся, снова выберите оплату картой: касса засчитает их и второй раз не возьмёт.',
    'money.is-back': 'Да, деньги вернулись',
    'money.not-back': 'Нет, не вернулись',

    'return.to-this-card': 'Вернуть деньги на эту карту?',
    'return.compare': 'Сверьте продажу с чеком или слипом, который остался у покупателя.',
    'return.will-card': 'Безналичными вернётся {sum}.',
    'return.will-cash': 'Наличными вернётся {sum}.',
    'return.yes': 'Да, вернуть',
    'return.no': 'Нет, другая оплата',
    'return.no-payment':
      'Касса не нашла оплату картой, на которую вернуть деньги. Сделайте возврат в меню терминала и запишите его кнопкой «Картой на отдельном терминале».',
    'return.by-this-receipt': 'Возврат по этому чеку?',
    'return.compare-receipt': 'Сверьте с чеком покупателя: фискальный модуль возвращает только по чеку продажи.',
    'return.compare-pack': 'Из этой упаковки продавали не раз. Сверьте с чеком покупателя.',
    'return.compare-goods': 'Сверьте с чеком покупателя. Если чека нет, закройте это окно.',
    'return.by-code': 'Нужную продажу сразу найдёт QR-код с чека: закройте это окно и отсканируйте его.',
    'return.no-other-receipt': 'Нет, другой чек',
    'return.no-more-receipts':
      'Других чеков с этим товаром в этой учётной записи нет. Если его продали в другой или на другой кассе, верните его там.',
    'return.no-receipt':
      'Фискальный модуль возвращает только по чеку продажи, а касса его не нашла. Найдите продажу в истории и начните возврат оттуда. Если товар продали в другой учётной записи или на другой кассе, верните его там или в программе E-POS.',
    'return.no-document':
      'Касса не знает номера этого чека. Сначала сделайте возврат в программе E-POS по чеку покупателя: здесь он будет только записан.',
    'return.by-app': 'Покупатель платил через приложение: верните деньги туда же кнопкой «QR-код приложения».',
    'return.not-by-app': 'Покупатель платил не через приложение. Верните деньги наличными или на карту.',

    'return.maybe-back':
      'Терминал не сказал, вернулись ли деньги на карту. Прежде чем отдать их ещё раз, проверьте его слипы: возможно, они уже у покупателя.',
    'return.no-sale': 'Касса не нашла продажу этого возврата. Откройте её в истории ещё раз.',
    'return.too-much': 'Столько из этой продажи не вернуть: часть товаров уже вернули или в чек добавлено лишнее.',
    'return.excess': '{name}: столько из этой продажи уже не вернуть. Уберите товар или уменьшите количество.',
    'return.as-paid': 'Возвращаем столько, сколько заплатил покупатель: цену и скидку в возврате не изменить.',
    'return.taken-back': '{name}: этот код уже вернули, и с тех пор товар не продавали. Уберите его из возврата.',
    'return.came-back': 'этот код уже вернули, и с тех пор товар не продавали.',
    'return.left': 'По этому коду можно вернуть не больше {left}.',
    'return.part-in-cash':
      'Unitodi возвращает на карту только всю оплату целиком. Верните {sum} в меню терминала, а здесь запишите возврат.',
    'return.gift-card-in-cash': 'На подарочную карту деньги не вернуть: выдайте наличными {sum}.',
    'return.prepaid-in-cash': 'Предоплата заказа возвращается наличными: выдайте {sum}.',
    'return.several-sales':
      'Эти товары не из одной покупки, или их больше, чем в ней было. Уберите лишние и верните их отдельно, когда закончите этот возврат.',
    'return.sold-as': 'по этому коду продан другой товар: «{name}». Отсканируйте код ещё раз, чтобы вернуть его.',
    'return.other-sale': 'это из другой покупки. Верните отдельно, когда закончите этот возврат.',
    'return.card-limit': 'Без наличных можно вернуть не больше {sum}: столько осталось от оплаты картой.',
    'return.unsold': '{name}: в этой учётной записи такой продажи нет',
    'return.unsold-text':
      'Если товар продали в другой учётной записи, войдите в неё. Его могли купить и на другой кассе или не покупать вовсе: проверьте чек покупателя.',
    'return.unsold-of-pack': 'Если продали целую упаковку, верните её целиком по коду на ней.',
    'return.unsold-piece-price': 'Одна штука вернётся не по цене продажи, а по цене в этом чеке.',
    'return.unsold-in-module':
      '{name}: в этой учётной записи такой продажи нет. Верните товар по чеку покупателя в другой, на другой кассе или в программе E-POS.',
    'return.unsold-yes': 'Чек проверен, вернуть',
    'return.unproven': '{name}: вернуть без чека продажи?',
    'return.unproven-text':
      'На разливном пиве нет кода, и без продажи касса не знает, не отдали ли за него деньги раньше. Возможно, его продали в другой учётной записи или на другой кассе. Если чек есть, начните возврат из истории.',
    'return.unproven-yes': 'Вернуть без чека',
    'return.unsold-no': 'Не возвращать',
    'debt.question': 'Записать в долг?',
    'debt.text': '{name}: {sum}. Весь долг станет {debt}. Вернуть такую продажу на кассе нельзя.',
    'debt.yes': 'Записать в долг',
    'debt.no': 'Не записывать',
    'return.owes': 'Покупатель должен {sum}',
    'return.owes-text':
      'Если он взял эти товары в долг, денег за них не выдавайте. Касса такой возврат не оформит: долг нужно уменьшить в сервисе.',
    'return.owes-yes': 'Товары оплачены, вернуть',
    'return.at-terminal':
      'Касса не может вернуть деньги на эту карту сама. Верните {sum} в меню терминала, которым платили: возврат будет записан.',
    'return.at-bank':
      'Касса не может отправить эти деньги: покупатель платил по QR-коду. Верните {sum} в приложении или личном кабинете банка: здесь возврат будет только записан.',

    'slip.not-printed': 'Слип терминала не напечатан. Если он нужен покупателю, напечатайте копию в меню терминала.',
    'receipt.was-printed': 'Вышел ли чек на {sum}?',
    'receipt.was-return-printed': 'Вышел ли чек возврата на {sum}?',
    'receipt.look':
      'Связь с ККТ прервалась во время печати. Посмотрите на ленту: чек на эту сумму должен быть последним.',
    'receipt.look-number':
      'Связь с ККТ прервалась во время печати. Посмотрите на ленту: чек на эту сумму должен быть последним. Если на нём ФД № {number} или меньше, это прошлый чек.',
    'receipt.look-module':
      'Фискальный модуль не ответил, но чек мог зарегистрировать. Посмотрите, вышел ли он, или найдите его в программе E-POS.',
    'receipt.refused':
      'Возврат не принят: «{advice}». Он мог пройти при прошлой попытке: посмотрите, вышел ли тогда чек.',
    'receipt.unclear':
      'Неизвестно, вышел ли чек на {sum}. Нажмите «Продолжить», когда сможете посмотреть: касса спросит ещё раз.',
    'receipt.print-again': 'ККТ снова отвечает, но чек не напечатан. Проверьте бумагу и повторите.',
    'receipt.yes': 'Да, чек есть',
    'receipt.no': 'Нет, чека нет',
    'receipt.maybe-paid':
      'Чек мог быть зарегистрирован: модуль не ответил. Прежде чем пробивать его ещё раз, найдите его в программе E-POS.',
    'receipt.maybe-returned':
      'Возврат мог быть зарегистрирован: модуль не ответил. Прежде чем пробивать его ещё раз, найдите его в программе E-POS.',
    'receipt.look-again-paid':
      'Фискальный модуль не ответил и мог зарегистрировать этот чек. Найдите его в программе E-POS, прежде чем пробивать ещё раз. Если он там есть, касса запишет продажу этих товаров, а добавленное потом останется в чеке.',
    'receipt.look-again-returned':
      'Фискальный модуль не ответил и мог зарегистрировать этот возврат. Найдите его в программе E-POS, прежде чем пробивать ещё раз. Если он там есть, касса запишет возврат этих товаров, а добавленное потом останется в чеке.',
    'receipt.whose': 'Это тот покупатель, чей чек мог не выйти {time}?',
    'receipt.whose-text':
      'За такие же товары он платил {sum}, а фискальный модуль не ответил: чек мог быть зарегистрирован. Если у кассы уже другой покупатель, его это не касается.',
    'receipt.clear-paid':
      'Чек на {sum} мог быть зарегистрирован {time}, но фискальный модуль не ответил. Найдите его в программе E-POS. Если он там есть, а покупатель заплатил, оставьте товары в чеке и откройте оплату: касса запишет продажу. Иначе она напомнит об этом чеке перед закрытием смены.',
    'receipt.clear-returned':
      'Возврат на {sum} мог быть зарегистрирован {time}, но фискальный модуль не ответил. Найдите его в программе E-POS. Если он там есть, оставьте товары в чеке и откройте возврат денег: касса его запишет. Иначе она напомнит об этом возврате перед закрытием смены.',
    'receipt.compare-paid': 'Проверьте чек на {sum}',
    'receipt.compare-returned': 'Проверьте чек возврата на {sum}',
    'receipt.compare-paid-text':
      'Фискальный модуль не ответил, и кассир не увидел чека. Найдите его в программе E-POS. Если он там есть, а продажа пробита ещё раз или не состоялась, сделайте там возврат лишнего чека.',
    'receipt.compare-returned-text':
      'Фискальный модуль не ответил, и кассир не увидел чека возврата. Найдите его в программе E-POS. Если он там есть, а возврат пробит ещё раз или не состоялся, скажите об этом руководителю: в отчёте модуля возвратов больше, чем в кассе.',
    'receipt.is-counted': 'Судя по номеру следующего чека, модуль его зарегистрировал.',

    'early.look-app':
      'Фискальный модуль ещё не ответил. Если в телефоне покупателя уже видно, что деньги прошли, ждать не нужно.',
    'early.look': 'Фискальный модуль ещё не ответил. Если чек на эту сумму уже вышел, ждать не нужно.',
    'early.wait': 'Ждать дальше',
    'early.absent': 'В фискальном модуле нет чека на {sum}',
    'early.absent-text':
      'Вы ответили, что всё прошло, и операция записана. Но судя по номеру следующего чека, модуль этот чек не получил. Найдите его в программе E-POS. Если его там нет, скажите об этом руководителю: чек не пробит, а деньги через приложение не прошли.',
    'early.refused': 'Фискальный модуль не принял чек на {sum}',
    'early.refused-text':
      'Вы ответили, что всё прошло, и операция записана. Потом модуль отказал: «{advice}». Найдите чек в программе E-POS. Если его там нет, деньги не прошли: скажите об этом руководителю.',

    'app.paying': 'Ждём ответа приложения. Не берите эти деньги ещё раз.',
    'app.any': 'приложение',
    'app.was-paid': 'Прошла ли оплата через {app} на {sum}?',
    'app.was-returned': 'Вернулись ли в {app} {sum}?',
    'app.look-paid':
      'Фискальный модуль не ответил, и деньги могли списаться, даже если чек не вышел. Посмотрите в телефоне покупателя.',
    'app.look-returned':
      'Фискальный модуль не ответил, и деньги могли вернуться, даже если чек возврата не вышел. Посмотрите в телефоне покупателя или найдите возврат в программе E-POS.',
    'app.maybe-paid':
      'Оплата могла пройти: модуль не ответил. Прежде чем брать другой код или деньги, ещё раз посмотрите в телефоне покупателя.',
    'app.maybe-returned':
      'Деньги могли вернуться: модуль не ответил. Прежде чем отдавать их ещё раз, снова посмотрите в телефоне покупателя или в программе E-POS.',
    'app.code-refused':
      'Не берите новый код, пока не посмотрите в телефоне покупателя: этим он мог уже заплатить. Если деньги списались, закройте оплату и откройте снова. Ответ модуля: {advice}',
    'app.refused':
      'Фискальный модуль отказал: «{advice}». Деньги могли вернуться при прошлой попытке: посмотрите в телефоне покупателя или найдите возврат в программе E-POS.',
    'app.yes-paid': 'Да, деньги списались',
    'app.yes-returned': 'Да, деньги вернулись',
    'app.not-paid': 'Нет, не списались',
    'app.not-returned': 'Нет, не вернулись',
    'app.look-again-paid':
      'Фискальный модуль не ответил, и деньги могли списаться позже. Ещё раз посмотрите в телефоне покупателя, прежде чем брать другой код или деньги. Если списались, касса запишет продажу этих товаров, а добавленное потом останется в чеке.',
    'app.look-again-returned':
      'Фискальный модуль не ответил, и деньги могли вернуться позже. Ещё раз посмотрите в телефоне покупателя или в программе E-POS, прежде чем отдавать их снова. Если вернулись, касса запишет возврат этих товаров, а добавленное потом останется в чеке.',
    'app.whose': 'Это тот покупатель, который платил через {app} {time}?',
    'app.whose-text':
      'За такие же товары он платил {sum}, а фискальный модуль не ответил: деньги могли списаться. Если у кассы уже другой покупатель, его это не касается.',
    'app.his': 'Да, это он',
    'app.of-another': 'Нет, другой покупатель',
    'app.remove': 'Убрать товар из чека?',
    'app.remove-yes': 'Убрать',
    'app.remove-no': 'Оставить',
    'app.clear-paid':
      'За этот чек могли заплатить через {app}: {sum}, {time}. Фискальный модуль не ответил, поэтому посмотрите в телефоне покупателя. Если деньги списались, оставьте товары в чеке и откройте оплату: касса запишет продажу. Иначе она напомнит об этих деньгах перед закрытием смены.',
    'app.clear-returned':
      'За эти товары деньги могли уже вернуться в {app}: {sum}, {time}. Фискальный модуль не ответил, поэтому посмотрите в телефоне покупателя. Если вернулись, оставьте товары в чеке и откройте возврат денег: касса его запишет. Иначе она напомнит об этих деньгах перед закрытием смены.',
    'app.compare-paid': 'Проверьте оплату через {app} на {sum}',
    'app.compare-returned': 'Проверьте возврат в {app} на {sum}',
    'app.compare-paid-text':
      'Фискальный модуль не ответил, и кассир не увидел, что деньги списались. Найдите эту оплату в программе E-POS. Если она там есть, а покупатель заплатил ещё раз или ушёл без товара, верните её там же, а не в кассе.',
    'app.compare-returned-text':
      'Фискальный модуль не ответил, и кассир не увидел, что деньги вернулись. Найдите этот возврат в программе E-POS. Если он там есть, а деньги вернулись дважды или товар остался у покупателя, попросите их назад.',
    'app.compared': 'Проверено',
    'aside.paid':
      'Если товары у покупателя, запишите продажу: продолжите отложенный чек и откройте его оплату. После ответа «Проверено» этот чек удалится вместе со сменой.',
    'aside.returned':
      'Если касса этого возврата ещё не записала, продолжите отложенный чек и откройте возврат денег. После ответа «Проверено» этот чек удалится вместе со сменой.',
  },
  uz: {
    'sale.checking-marks': '{count} ta markirovka kodi tekshirilmoqda',
    'sale.at-terminal':
      'Davomi terminalda: xaridor kartasini tekkizadi. Toʻxtatish uchun terminaldagi bekor qilish tugmasini bosing.',
    'sale.at-kaspi':
      'Davomi terminalda: xaridor kartasini tekkizadi yoki Kaspi QR kodini skanerlaydi. Toʻxtatish uchun terminaldagi bekor qilish tugmasini bosing.',
    'sale.reaching-terminal': 'Terminal bilan bogʻlanmoqdamiz. Bu bir necha soniyadan oshmaydi.',
    'sale.terminal-silent':
      'Terminal javob bermayapti. Uning kabeli va tarmogʻini tekshiring: kassa undan yana soʻramoqda. Amal qanday tugagani uning ekranida koʻrinadi.',
    'sale.terminal-busy': 'Terminal oldingi smena yakunlarini solishtirmoqda',
    'sale.finding-out': '{sum} toʻlovi oʻtgan-oʻtmagani tekshirilmoqda. Uni qayta olmang.',
    'sale.finding-out-return': '{sum} kartaga qaytgan-qaytmagani tekshirilmoqda. Uni qayta bermang.',
    'sale.cancel-there': 'Toʻxtatish uchun terminaldagi bekor qilish tugmasini bosing.',
    'sale.printing': 'Chek chop etilmoqda',
    'sale.recording': 'Savdo yozilmoqda',
    'sale.may-be-printing': 'KKT javob bermadi. U hali chekni chop etayotgan boʻlishi mumkin: 30 soniyagacha kutamiz.',
    'sale.left-open':
      '{sum} summalik operatsiya tugallanmagan: kassa KKT javobini kutyapti. Uni qayta oʻtkazmang. Tovarlarni skanerlash mumkin.',
    'sale.finish-first': 'Avval oldingi toʻlovni yakunlang.',
    'sale.finish-before-disconnect':
      'Karta toʻlovi yakunlanmagan: pul yechilganini faqat shu terminal biladi. Uni sotuv sahifasida yakunlang.',
    'sale.not-paid': 'Toʻlov oʻtmadi: pul qabul qilinmadi.',
    'sale.named': '«{name}» cheki.',
    'sale.named-at': '«{name}» cheki, {time}.',
    'sale.at': '{time} dagi chek.',
    'sale.given-back': 'Kartaga {sum} qaytdi. Chek sotilmadi: uni qayta toʻlash mumkin.',
    'advance.reason': 'Sabab',
    'sale.sum-changed': '{before} edi, endi {now}: servis javob bermayapti, summani kassa hisobladi.',
    'sale.points-changed': '{promised} emas, {count} ball yechiladi: bundan koʻp yechib boʻlmaydi. Toʻlovga {now}.',
    'sale.order-sold': '{name} buyurtma boshqa kassada sotilgan. U chekda boʻlsa, chekni tozalang.',
    'sale.order-gone': 'Servis {name} buyurtmani topmayapti',
    'sale.order-gone-text':
      'Ehtimol, u oʻchirilgan, oldindan toʻlov esa qaytarilgan. Sotishdan oldin buni aniqlang: oldindan toʻlov chek summasidan ayriladi.',
    'sale.order-gone-yes': 'Buyurtma kuchda, sotish',
    'sale.order-gone-no': 'Sotmaslik',
    'sale.order-left': '{name} buyurtma sotilmadi. U oʻchirilgan boʻlsa, chekni tozalang.',
    'sale.prepaid-changed': 'Buyurtmaning oldindan toʻlovi oʻzgardi: {before} edi, endi {now}.',
    'sale.order-changed': 'Buyurtma oʻzgardi, endi unda: {goods}.',
    'sale.ordered-goods': '{goods}, jami {sum}',
    'sale.order-unsold': 'Toʻlovdan keyin buyurtma yopiladi, chekda esa quyidagilar yoʻq: {goods}',
    'sale.changed': 'Chek uning toʻlovi ochilgandan keyin oʻzgargan.',
    'sale.mark-refused': '{name}: {description}. Tovarni chekdan olib tashlang.',
    'sale.keg-refused': '{name}: {description}. Boshqa kegni tanlang.',
    'sale.too-cheap': '{name}: {description}. Chegirmani kamaytiring.',
    'sale.sold-before': '{name}: bu qadoq allaqachon sotilgan',
    'sale.sold-before-text':
      'Kassa uni shu chek boʻyicha sotgan va qaytarib olmagan. U adashib skanerlangan boʻlsa, tovarni chekdan olib tashlang.',
    'sale.sold-before-yes': 'Yana sotish',
    'sale.sold-before-no': 'Sotilmasin',
    'sale.mark-missing': 'markirovka kodi skanerlanmagan',
    'sale.only-whole': 'bu KKT bilan qadoqni faqat butunligicha sotish mumkin',
    'sale.keg-missing': '{name}: keg tanlanmagan. Tovarni chekda oching va kegni tanlang.',
    'sale.mark-refused-default': 'markirovka kodini sotib boʻlmaydi',
    'sale.broken-off': 'Kassa sotuvni yoza olmadi. «Davom etish»ni bosing: u nima bajarilganini tekshiradi.',
    'strange-sale.title': '{time} dagi {sum} summali amal yakunlanmagan',
    'strange-sale.text':
      'Uni kassaning boshqa versiyasi boshlagan, bu versiya esa nima bilan tugaganini bilmaydi. Kassani yangilang: amal saqlangan va yakunlanadi. Ungacha xaridor toʻlaganini cheklardan tekshiring.',
    'strange-sale.seen': 'Tushunarli',
    'owed.title': 'Xaridorga {sum} qaytaring',
    'owed.text':
      'U QR-kod orqali toʻladi, lekin bu pul hech bir chekka kirmadi. Uni bank orqali yoki naqd qaytaring. U kassadan ketgan boʻlsa, amal raqamini pulni qaytaradigan kishiga bering.',
    'owed.whose': 'Bu hozir kassada turgan xaridor boʻlmasligi mumkin: QR-kod {time} da koʻrsatilgan.',
    'owed.whose-receipt':
      'Bu hozir kassada turgan xaridor boʻlmasligi mumkin: QR-kod {time} da koʻrsatilgan, tovarlar esa {receipt} cheki bilan sotilgan.',
    'owed.whose-return': '{receipt}-son qaytarish, {time}: {whose}.',
    'owed.return-text':
      'U QR-kod orqali toʻlagan, kassa bu pulni joʻnata olmaydi. Uni toʻlovni qabul qilgan bankning ilovasida yoki shaxsiy kabinetida qaytaring. Tovar qaytarilgani yozib qoʻyilgan.',
    'owed.card-title': 'Kartaga {sum} qaytaring',
    'owed.card-text': 'Kassa bu qaytarishni faqat yozdi: pulni xaridor toʻlagan terminal menyusida qaytaring.',
    'owed.module-text':
      'Kassa bu qaytarishni faqat yozdi: uni E-POS dasturida qiling, pul xaridor toʻlagan ilovaga qaytadi.',
    'owed.operation': '{id} amali',
    'owed.given-back': 'Pul qaytarildi',
    'owed.not-yet': 'Hali qaytarilmadi',
    'cash-left.title': 'Xaridorga naqd {sum} qaytaring',
    'cash-left.text': 'Xaridor bu pulni bergan, chek esa u bilan toʻlanmagan.',
    'cash-left.debt-text':
      'Xaridor bu pulni qarzi uchun bergan, qarz esa u bilan toʻlanmagan. Xaridor hozir toʻlashda davom etayotgan boʻlsa, qaytarmang: kassa uni hisobga oladi.',
    'cash-left.deposit-text':
      'Xaridor bu pulni kelgusi xaridlar uchun bergan, kassa esa uni yozmagan. Xaridor uni yana topshirayotgan boʻlsa, «Pul qaytarildi» deb javob bering va pulni qaytadan qabul qiling.',
    'card-left.title': 'Alohida terminalda kartadan {sum} yechildimi?',
    'card-left.text':
      'Chek bu karta bilan toʻlanmagan. Terminal chekiga qarang: pul yechilgan boʻlsa, amalni oʻsha yerda bekor qiling.',
    'paid-already.title': 'Xaridor QR orqali toʻlab boʻlgan',
    'paid-already.receipt': '{sum} lik {receipt}-chek QR-kod orqali toʻlangan.',
    'paid-already.cash': 'Unga naqd pulini qaytaring: {sum}.',
    'paid-already.text': 'Bu chek uchun boshqa pul olmang, olgan boʻlsangiz, qaytaring.',
    'owed.way': '{sum} qanday qaytarildi?',
    'owed.way-text': 'Naqd pulni kassa toʻlab berilgan deb yozadi: kechqurun kassadagi pul toʻgʻri chiqadi.',
    'owed.in-cash': 'Kassadan naqd',
    'owed.without-cash': 'Naqdsiz',
    'owed.reason': '{id} toʻlovini qaytarish',
    'owed.not-booked': '{sum} toʻlovi yozilmadi',
    'finished.sale': '{time} dagi {sum} summali sotuv yakunlandi',
    'finished.sale-text': 'Kassa shu sotuv oʻrtasida yopilgan edi, endi uni oxiriga yetkazdi. Uni qayta urmang.',
    'finished.return': '{time} dagi {sum} summali qaytarish yakunlandi',
    'finished.return-text':
      'Kassa shu qaytarish oʻrtasida yopilgan edi, endi uni oxiriga yetkazdi. Pulni qayta bermang.',
    'finished.debt': '{time} dagi {sum} summali qarz toʻlovi yakunlandi',
    'finished.debt-text':
      'Xaridor qarzini toʻlayotganda kassa yopilgan edi, endi toʻlovni yozib qoʻydi. Bu pulni qayta olmang.',
    'finished.deposit': '{time} dagi {sum} summali avans qabul qilindi',
    'finished.deposit-text':
      'Xaridor avans berayotganda kassa yopilgan edi, endi uni yozib qoʻydi. Bu pulni qayta olmang.',
    'finished.take-cash': 'Faqat {sum} naqd pulni oling, agar hali olmagan boʻlsangiz.',
    'finished.give-cash': 'Faqat {sum} naqd pulni bering, agar hali bermagan boʻlsangiz.',
    'finished.change': 'Xaridorga qaytim: {sum}.',
    'finished.seen': 'Tushunarli',
    'late.taken': 'Kartadan baribir {sum} yechildi',
    'late.taken-when': '{time} dagi toʻlov kassa uni kutmay qoʻygach oʻtdi.',
    'late.taken-text':
      'Chek hali toʻlanmagan boʻlsa, uni karta bilan toʻlang: kassa bu pulni hisobga oladi va ikkinchi marta yechmaydi. Oʻsha toʻlovdan keyin chekka qoʻshilgan tovarlarni avval olib tashlang va alohida soting. Xaridor boshqacha toʻlagan boʻlsa, pulni terminal menyusida qaytaring.',
    'late.taken-twice':
      'Xaridor boshqacha toʻlagan: tovarlar {receipt}-chek boʻyicha sotilgan. Unga bu pulni terminal menyusida qaytaring. Kassada endi boshqa xaridor boʻlishi mumkin: bu pul uning chekiga oʻtmaydi.',
    'late.taken-aside':
      'Bu chek {time} da keyinga qoldirilgan. Uni davom ettirib, karta orqali toʻlovni tanlang: kassa bu pulni hisobga oladi va ikkinchi marta yechmaydi. U boshqa xaridorning cheki uchun emas.',
    'late.taken-back': 'Pul qaytarildi',
    'late.given': 'Kartaga baribir {sum} qaytdi',
    'late.given-when': '{time} dagi qaytarish kassa uni kutmay qoʻygach oʻtdi.',
    'late.given-text':
      'Qaytarish hali tugamagan boʻlsa, pulni kartaga qaytaring: kassa uni hisobga oladi va ikkinchi marta joʻnatmaydi. Oʻsha qaytarishdan keyin qoʻshilgan tovarlarni avval olib tashlang va alohida qaytaring. Uni naqd bergan boʻlsangiz, qaytarib berishini soʻrang.',
    'late.given-twice':
      'Bu tovarlar puli {receipt}-chek boʻyicha boshqacha ham qaytarilgan: ortigʻini qaytarib soʻrang. Kassada endi boshqa xaridor boʻlishi mumkin.',
    'late.given-aside':
      'Bu qaytarish {time} da keyinga qoldirilgan. Uni davom ettirib, pulni kartaga qaytaring: kassa uni hisobga oladi va ikkinchi marta yubormaydi.',
    'late.finish-aside': 'Smenani yopmaslik',
    'late.given-back': 'Pul qaytarib olindi',
    'late.not-yet': 'Hali yoʻq',
    'late.maybe-taken': 'Kartadan {sum} yechilgan boʻlishi mumkin',
    'late.maybe-given': 'Kartaga {sum} qaytgan boʻlishi mumkin',
    'late.see-slip':
      'Kassir {time} dagi amal oʻtmadi degan edi, terminal esa shu slipni chop etdi. Bu oʻsha amal emasligini tekshiring.',
    'late.undone-text': 'Chek sotilganicha qoldi, uning puli esa qaytdi: pulni xaridordan yana oling.',
    'late.checked': 'Tekshirildi',
    'totals.title': 'Terminal yakunini kassa bilan solishtiring',
    'totals.of-shift': 'Terminal yakunini kassa bilan solishtiring: {number}-smena',
    'totals.of-shifts': 'Terminal yakunini kassa bilan solishtiring: {numbers}-smenalar',
    'totals.time': 'Vaqti: {from} – {to}.',
    'totals.ours': 'Oldingi solishtirishdan beri kassa boʻyicha kartalar orqali {sum} oʻtgan. Terminal slipida-chi?',
    'totals.ours-at-bank': 'Smena boshidan beri kassa boʻyicha kartalar orqali {sum} oʻtgan. Bank hisobotida-chi?',
    'totals.back':
      'Kassa boʻyicha bu {taken} toʻlov minus {back} qaytarish. Slip yoki hisobotda qaytarishlar ayirilmagan boʻlsa, summalarni alohida solishtiring.',
    'totals.shared':
      'Terminaldan boshqa hisobda yoki savdo nuqtasida ham foydalanilgan. Pul qaytarish yoki soʻrashdan oldin ikkala smena sliplarini qoʻshib, ikkalasidagi karta toʻlovlari bilan solishtiring.',
    'totals.same': 'Shuncha: hammasi joyida, hech kimga hech narsa qaytarmang.',
    'totals.same-unclear':
      'Shuncha: roʻyxatdagi amallarni terminal jurnalidan toping, ikki xato bir-birini yopgan boʻlishi mumkin.',
    'totals.more': 'Koʻproq: xaridordan ortiqcha olingan, farqni unga terminal menyusida qaytaring.',
    'totals.elsewhere':
      'Lekin {sum} «Alohida terminalda karta bilan» deb yozilgan. Bu pul aslida shu terminalda oʻtgan boʻlsa, u tovar uchun: uni qaytarmang.',
    'totals.less': 'Kamroq: xaridor toʻlamagan yoki pulni ikki marta olgan, farqni undan soʻrang.',
    'totals.owed':
      'Shundan {sum} kechikib yechilgan. Uni hali xaridorga qaytarish kerak: kassa bu haqda alohida soʻraydi.',
    'totals.answers': 'Farq faqat kassir aytgan bitta yoki bir nechta amalga teng:',
    'totals.taken': '• {time}, toʻlov {sum}: «{answer}»',
    'totals.given': '• {time}, qaytarish {sum}: «{answer}»',
    'totals.recorded': '• {time}, {sum} qaytarish: yozilgan, pul terminal menyusida qaytariladi',
    'totals.undone': '• {time}, toʻlovni bekor qilish {sum}: «{answer}»',
    'late.is-taken-here': '{time} dagi, kassa kutmay qoʻygan toʻlov oʻtdi. U hozir ekrandagi chek uchunmi?',
    'late.is-given-here': '{time} dagi, kassa kutmay qoʻygan qaytarish oʻtdi. U hozir ekrandagi tovarlar uchunmi?',
    'late.is-on-slip': 'Agar oʻsha boʻlsa va hozir ekrandagi chek uchun boʻlsa, kassa bu pulni hisobga oladi.',
    'late.other-sum':
      'Agar bu pul ekrandagi chek uchun boʻlsa, karta bilan aynan {sum} oʻtkazing: kassa uni hisobga oladi va amalni takrorlamaydi. Qolganini naqd yoki alohida chek bilan oʻtkazing. Buning iloji boʻlmasa, oʻsha amalni terminal menyusida bekor qiling va «Yoʻq» deb javob bering.',
    'late.by-card': 'Ha, karta orqali oʻtkazaman',
    'late.sold': 'Karta {sum} toʻladi: chek tayyor.',
    'late.exact-taken': 'Karta {sum} toʻlab boʻlgan. Naqd pul olmang: shu summani karta orqali oʻtkazing.',
    'late.exact-given': 'Kartaga {sum} qaytib boʻlgan. Naqd pul bermang: shu summani karta orqali oʻtkazing.',
    'late.count': 'Ha, hisobga olinsin',
    'late.other': 'Yoʻq, boshqa chek uchun',
    'late.was-taken': 'Kartadan baribir {sum} yechildimi?',
    'late.was-given': 'Kartaga baribir {sum} qaytdimi?',
    'late.look': '{time} dagi amal haqida terminal kassaga aytmaydi: xaridorning telefoniga qarang.',
    'late.look-count':
      'U oʻtgan boʻlsa, kassa uni ekrandagi chek uchun hisobga oladi va takrorlamaydi. Kassa oldida boshqa xaridor boʻlsa, «Yoʻq, oʻtmadi» deb javob bering.',
    'open-code.title': 'Xaridor QR-kod orqali {sum} toʻladimi?',
    'open-code.text':
      '{time} dagi kodni bekor qilib boʻlmadi, u toʻlangan-toʻlanmagani nomaʼlum. Boshqa pul olishdan oldin xaridorning telefoniga qarang.',
    'open-code.of-another': 'Kassa oldida boshqa xaridor boʻlsa, «Yoʻq, toʻlamadi» deb javob bering.',
    'open-code.paid': 'Ha, toʻladi',
    'open-code.not-paid': 'Yoʻq, toʻlamadi',
    'open-code.unconfirmed': 'Bank QR-kod orqali {sum} toʻlovini tasdiqlamadi',
    'open-code.unconfirmed-text':
      'Kod {time} da koʻrsatilgan, kassir esa xaridor toʻlaganini koʻrgan. Chek yoʻq: u «Kechiktirilgan cheklar» menyusida turibdi va smena bilan birga oʻchadi. Pul kelmagan boʻlsa, uni ungacha xaridordan boshqa usulda oling.',
    'open-code.unrecorded': 'QR-kod orqali {sum} hali yozilmagan',
    'open-code.unrecorded-text':
      'Xaridor toʻladi, lekin bank buni hali tasdiqlamadi. Smena hozir yopilsa, kassa bu savdoni keyingi smenaga oʻzi yozadi.',
    'open-code.wait': 'Kutish',
    'paid-code.title': 'QR-kod orqali {sum} toʻlangan, savdo esa yozilmagan',
    'paid-code.text':
      'Kod {time} da koʻrsatilgan. Xaridor bu tovarlarni olsa va boshqacha toʻlamagan boʻlsa, savdoni yozing: u ekranda boshqa chek qolmaganda boshlanadi.',
    'paid-code.new-shift': 'Smena yopilgan: savdoni yozish uchun kassa yangisini ochadi.',
    'paid-code.sell': 'Savdoni yozish',
    'paid-code.give-back': 'Pulni qaytarish',
    'paid-code.whose': 'Bu {time} da QR-kod orqali toʻlagan xaridormi?',
    'paid-code.whose-text':
      'U shunday tovarlar uchun {sum} toʻlab boʻlgan. Kassa toʻlov haqida bilgach, bu savdoni oʻzi yozadi: ikkinchi marta toʻlash kerak emas. Kassa oldida boshqa xaridor boʻlsa, bu unga tegishli emas.',
    'sale.no-terminal': 'Terminal ulanmagan.',
    'sale.no-token': 'Xaridor ilovasidagi kod oʻqilmadi. Uni yana skanerlang.',
    'sale.no-shift': 'Smena ochilmagan.',
    'sale.gift-card-spent':
      'Sovgʻa kartasida pul yetmay qoldi: u bilan boshqa kassada toʻlangan. Kartani olib tashlang yoki yana tekshiring.',
    'sale.gift-card-unchecked':
      'Aloqa yoʻq: sovgʻa kartasini hozir tekshirib boʻlmaydi. Uni olib tashlang va toʻlovni boshqa usulda oling.',
    'sale.prepaid-too-much':
      'Oldindan {sum} ortiq toʻlangan. Buyurtmani toʻliq soting («Buyurtmalar» → «Sotish»), keyin keraksiz tovarlarni qaytarib oling.',

    'money.was-taken': 'Kartadan {sum} yechildimi?',
    'money.was-given': 'Kartaga {sum} qaytdimi?',
    'money.silent': 'Terminal jim: uning ekraniga qarang.',
    'money.look': 'Slipga va terminal ekraniga qarang.',
    'money.may-wait': 'Koʻrinmayaptimi? Oynani yoping: chek kutib turadi.',
    'money.old-slip': 'Terminal faqat oldingi amalni eslaydi. Uning ekraniga qarang.',
    'money.refused': 'Terminal rad etdi: «{advice}». Pul avvalroq qaytmaganini sliplardan tekshiring.',
    'money.yes': 'Ha, amal oʻtdi',
    'money.no': 'Yoʻq, oʻtmadi',
    'money.maybe-taken':
      'Karta bilan toʻlov hisobga olinmadi. Pul baribir yechilsa, yana karta bilan toʻlovni tanlang: kassa uni hisobga oladi va ikkinchi marta olmaydi.',
    'money.is-back': 'Ha, pul qaytdi',
    'money.not-back': 'Yoʻq, qaytmadi',

    'return.to-this-card': 'Pul shu kartaga qaytarilsinmi?',
    'return.compare': 'Sotuvni xaridorda qolgan chek yoki slip bilan solishtiring.',
    'return.will-card': 'Naqdsiz {sum} qaytadi.',
    'return.will-cash': 'Naqd {sum} qaytadi.',
    'return.yes': 'Ha, qaytarilsin',
    'return.no': 'Yoʻq, boshqa toʻlov',
    'return.no-payment':
      'Kassa pul qaytariladigan karta toʻlovini topmadi. Terminal menyusida qaytaring va «Alohida terminalda karta bilan» tugmasi bilan yozib qoʻying.',
    'return.by-this-receipt': 'Shu chek boʻyicha qaytarilsinmi?',
    'return.compare-receipt':
      'Xaridorning cheki bilan solishtiring: fiskal modul faqat sotuv cheki boʻyicha qaytaradi.',
    'return.compare-pack': 'Bu qadoqdan bir necha marta sotilgan. Xaridorning cheki bilan solishtiring.',
    'return.compare-goods': 'Xaridorning cheki bilan solishtiring. Chek boʻlmasa, bu oynani yoping.',
    'return.by-code': 'Kerakli sotuvni chekdagi QR-kod darhol topadi: bu oynani yoping va uni skanerlang.',
    'return.no-other-receipt': 'Yoʻq, boshqa chek',
    'return.no-more-receipts':
      'Bu hisobda shu tovar bilan boshqa chek yoʻq. Agar u boshqa hisobda yoki boshqa kassada sotilgan boʻlsa, oʻsha yerda qaytaring.',
    'return.no-receipt':
      'Fiskal modul faqat sotuv cheki boʻyicha qaytaradi, kassa esa uni topmadi. Sotuvni tarixdan toping va qaytarishni oʻsha yerdan boshlang. Tovar boshqa hisobda yoki boshqa kassada sotilgan boʻlsa, uni oʻsha yerda yoki E-POS dasturida qaytaring.',
    'return.no-document':
      'Kassa bu chekning raqamini bilmaydi. Avval qaytarishni E-POS dasturida xaridorning cheki boʻyicha qiling: bu yerda u faqat yoziladi.',
    'return.by-app': 'Xaridor ilova orqali toʻlagan: pulni «Ilovaning QR-kodi» tugmasi bilan oʻsha yerga qaytaring.',
    'return.not-by-app': 'Xaridor ilova orqali toʻlamagan. Pulni naqd yoki kartaga qaytaring.',

    'return.maybe-back':
      'Terminal pul kartaga qaytganini aytmadi. Uni yana berishdan oldin terminal sliplarini tekshiring: pul allaqachon xaridorda boʻlishi mumkin.',
    'return.no-sale': 'Kassa bu qaytarishning sotuvini topmadi. Uni tarixda qaytadan oching.',
    'return.too-much':
      'Bu sotuvdan shuncha qaytarib boʻlmaydi: tovarlarning bir qismi qaytarilgan yoki chekka ortiqchasi qoʻshilgan.',
    'return.excess':
      '{name}: bu sotuvdan endi shuncha qaytarib boʻlmaydi. Tovarni olib tashlang yoki miqdorini kamaytiring.',
    'return.as-paid': 'Xaridor toʻlagan summani qaytaramiz: qaytarishda narx va chegirmani oʻzgartirib boʻlmaydi.',
    'return.taken-back':
      '{name}: bu kod allaqachon qaytarilgan va tovar shundan beri sotilmagan. Uni qaytarishdan olib tashlang.',
    'return.came-back': 'bu kod allaqachon qaytarilgan va tovar shundan beri sotilmagan.',
    'return.left': 'Bu kod boʻyicha koʻpi bilan {left} qaytarish mumkin.',
    'return.part-in-cash':
      'Unitodi terminali kartaga faqat butun toʻlovni qaytaradi. {sum} terminal menyusida qaytaring, bu yerda esa qaytarishni yozib qoʻying.',
    'return.gift-card-in-cash': 'Sovgʻa kartasiga pul qaytarib boʻlmaydi: {sum} naqd bering.',
    'return.prepaid-in-cash': 'Buyurtma uchun oldindan toʻlangan pul naqd qaytariladi: {sum} bering.',
    'return.several-sales':
      'Bu tovarlar bitta xariddan emas yoki unda bunchasi boʻlmagan. Ortiqchasini olib tashlang va shu qaytarishdan keyin alohida qaytaring.',
    'return.sold-as': 'bu kod boʻyicha boshqa tovar sotilgan: «{name}». Uni qaytarish uchun kodni yana skanerlang.',
    'return.other-sale': 'bu boshqa xariddan. Shu qaytarishni tugatgach, uni alohida qaytaring.',
    'return.card-limit': 'Naqdsiz koʻpi bilan {sum} qaytarish mumkin: karta toʻlovidan shuncha qolgan.',
    'return.unsold': '{name}: bu hisobda bunday sotuv yoʻq',
    'return.unsold-text':
      'Tovar boshqa hisobda sotilgan boʻlsa, oʻsha hisobga kiring. U boshqa kassada olingan yoki umuman sotib olinmagan boʻlishi ham mumkin: xaridorning chekini tekshiring.',
    'return.unsold-of-pack': 'Butun qadoq sotilgan boʻlsa, uni oʻzidagi kod bilan butunligicha qaytaring.',
    'return.unsold-piece-price': 'Bitta dona sotuv narxida emas, shu chekdagi narxda qaytadi.',
    'return.unsold-in-module':
      '{name}: bu hisobda bunday sotuv yoʻq. Tovarni xaridorning cheki boʻyicha boshqa hisobda, boshqa kassada yoki E-POS dasturida qaytaring.',
    'return.unsold-yes': 'Chek tekshirildi, qaytarilsin',
    'return.unproven': '{name}: sotuv chekisiz qaytarilsinmi?',
    'return.unproven-text':
      'Quyma pivoda kod yoʻq, sotuvsiz kassa uning puli avval qaytarilganini bilmaydi. Balki u boshqa hisobda yoki boshqa kassada sotilgandir. Chek boʻlsa, qaytarishni tarixdan boshlang.',
    'return.unproven-yes': 'Cheksiz qaytarilsin',
    'return.unsold-no': 'Qaytarilmasin',
    'debt.question': 'Qarzga yozilsinmi?',
    'debt.text': '{name}: {sum}. Butun qarz {debt} boʻladi. Bunday sotuvni kassada qaytarib boʻlmaydi.',
    'debt.yes': 'Qarzga yozish',
    'debt.no': 'Yozmaslik',
    'return.owes': 'Xaridorning qarzi {sum}',
    'return.owes-text':
      'U bu tovarlarni qarzga olgan boʻlsa, ular uchun pul bermang. Kassa bunday qaytarishni rasmiylashtirmaydi: qarzni servisda kamaytirish kerak.',
    'return.owes-yes': 'Tovarlar toʻlangan, qaytarilsin',
    'return.at-terminal':
      'Kassa bu kartaga pulni oʻzi qaytara olmaydi. {sum} toʻlangan terminal menyusida qaytaring: qaytarish yozib qoʻyiladi.',
    'return.at-bank':
      'Kassa bu pulni joʻnata olmaydi: xaridor QR-kod orqali toʻlagan. {sum} bankning ilovasida yoki shaxsiy kabinetida qaytaring: bu yerda qaytarish faqat yoziladi.',

    'slip.not-printed':
      'Terminal slipi chop etilmadi. Xaridorga kerak boʻlsa, nusxasini terminal menyusida chop eting.',
    'receipt.was-printed': '{sum} summaga chek chiqdimi?',
    'receipt.was-return-printed': '{sum} summaga qaytarish cheki chiqdimi?',
    'receipt.look':
      'Chop etish paytida KKT bilan aloqa uzildi. Lentaga qarang: shu summadagi chek oxirgi boʻlishi kerak.',
    'receipt.look-number':
      'Chop etish paytida KKT bilan aloqa uzildi. Lentaga qarang: shu summadagi chek oxirgi boʻlishi kerak. Unda FH № {number} yoki undan kichik boʻlsa, bu oldingi chek.',
    'receipt.look-module':
      'Fiskal modul javob bermadi, lekin chekni roʻyxatga olgan boʻlishi mumkin. Chek chiqqanini qarang yoki uni E-POS dasturidan qidiring.',
    'receipt.refused':
      'Qaytarish qabul qilinmadi: «{advice}». U oldingi urinishda oʻtgan boʻlishi mumkin: oʻshanda chek chiqqanini qarang.',
    'receipt.unclear':
      '{sum} summaga chek chiqqani nomaʼlum. Qarab olgach, «Davom etish»ni bosing: kassa yana soʻraydi.',
    'receipt.print-again': 'KKT yana javob beryapti, lekin chek chiqmagan. Qogʻozni tekshirib, qayta urinib koʻring.',
    'receipt.yes': 'Ha, chek bor',
    'receipt.no': 'Yoʻq, chek yoʻq',
    'receipt.maybe-paid':
      'Chek roʻyxatga olingan boʻlishi mumkin: modul javob bermadi. Uni yana urishdan oldin E-POS dasturidan qidiring.',
    'receipt.maybe-returned':
      'Qaytarish roʻyxatga olingan boʻlishi mumkin: modul javob bermadi. Uni yana urishdan oldin E-POS dasturidan qidiring.',
    'receipt.look-again-paid':
      'Fiskal modul javob bermadi, lekin bu chekni roʻyxatga olgan boʻlishi mumkin. Yana urishdan oldin uni E-POS dasturidan qidiring. U yerda boʻlsa, kassa shu tovarlar sotuvini yozadi, keyin qoʻshilganlari chekda qoladi.',
    'receipt.look-again-returned':
      'Fiskal modul javob bermadi, lekin bu qaytarishni roʻyxatga olgan boʻlishi mumkin. Yana urishdan oldin uni E-POS dasturidan qidiring. U yerda boʻlsa, kassa shu tovarlar qaytarilganini yozadi, keyin qoʻshilganlari chekda qoladi.',
    'receipt.whose': 'Bu {time} da cheki chiqmay qolgan xaridormi?',
    'receipt.whose-text':
      'U shunday tovarlar uchun {sum} toʻlagan, fiskal modul esa javob bermagan: chek roʻyxatga olingan boʻlishi mumkin. Kassa oldida boshqa xaridor boʻlsa, bu unga tegishli emas.',
    'receipt.clear-paid':
      '{sum} summadagi chek {time} da roʻyxatga olingan boʻlishi mumkin, lekin fiskal modul javob bermadi. Uni E-POS dasturidan qidiring. U yerda boʻlsa va xaridor toʻlagan boʻlsa, tovarlarni chekda qoldiring va toʻlovni oching: kassa sotuvni yozadi. Aks holda u smena yopilishidan oldin bu chekni eslatadi.',
    'receipt.clear-returned':
      '{sum} summadagi qaytarish {time} da roʻyxatga olingan boʻlishi mumkin, lekin fiskal modul javob bermadi. Uni E-POS dasturidan qidiring. U yerda boʻlsa, tovarlarni chekda qoldiring va pul qaytarishni oching: kassa uni yozadi. Aks holda u smena yopilishidan oldin bu qaytarishni eslatadi.',
    'receipt.compare-paid': '{sum} summadagi chekni tekshiring',
    'receipt.compare-returned': '{sum} summadagi qaytarish chekini tekshiring',
    'receipt.compare-paid-text':
      'Fiskal modul javob bermadi, kassir esa chekni koʻrmadi. Uni E-POS dasturidan qidiring. U yerda boʻlsa-yu, sotuv yana urilgan yoki boʻlmagan boʻlsa, ortiqcha chekni oʻsha yerda qaytaring.',
    'receipt.compare-returned-text':
      'Fiskal modul javob bermadi, kassir esa qaytarish chekini koʻrmadi. Uni E-POS dasturidan qidiring. U yerda boʻlsa-yu, qaytarish yana urilgan yoki boʻlmagan boʻlsa, buni rahbarga ayting: modul hisobotida qaytarishlar kassadagidan koʻp.',
    'receipt.is-counted': 'Keyingi chek raqamiga qaraganda, modul uni roʻyxatga olgan.',

    'early.look-app':
      'Fiskal modul hali javob bermadi. Xaridorning telefonida pul oʻtgani koʻrinsa, kutish shart emas.',
    'early.look': 'Fiskal modul hali javob bermadi. Shu summaga chek chiqqan boʻlsa, kutish shart emas.',
    'early.wait': 'Yana kutish',
    'early.absent': 'Fiskal modulda {sum} summadagi chek yoʻq',
    'early.absent-text':
      'Siz hammasi oʻtdi deb javob berdingiz, amal yozildi. Lekin keyingi chek raqamiga qaraganda, modul bu chekni olmagan. Uni E-POS dasturidan qidiring. U yerda boʻlmasa, buni rahbarga ayting: chek urilmagan, ilova orqali pul ham oʻtmagan.',
    'early.refused': 'Fiskal modul {sum} summadagi chekni qabul qilmadi',
    'early.refused-text':
      'Siz hammasi oʻtdi deb javob berdingiz, amal yozildi. Keyin modul rad etdi: «{advice}». Chekni E-POS dasturidan qidiring. U yerda boʻlmasa, pul oʻtmagan: buni rahbarga ayting.',

    'app.paying': 'Ilova javobi kutilmoqda. Bu pulni qayta olmang.',
    'app.any': 'ilova',
    'app.was-paid': '{sum} {app} orqali toʻlandimi?',
    'app.was-returned': '{sum} {app} orqali qaytdimi?',
    'app.look-paid':
      'Fiskal modul javob bermadi: chek chiqmagan boʻlsa ham, pul yechilgan boʻlishi mumkin. Xaridorning telefoniga qarang.',
    'app.look-returned':
      'Fiskal modul javob bermadi: qaytarish cheki chiqmagan boʻlsa ham, pul qaytgan boʻlishi mumkin. Xaridorning telefoniga qarang yoki qaytarishni E-POS dasturidan qidiring.',
    'app.maybe-paid':
      'Toʻlov oʻtgan boʻlishi mumkin: modul javob bermadi. Boshqa kod yoki pul olishdan oldin xaridorning telefoniga yana qarang.',
    'app.maybe-returned':
      'Pul qaytgan boʻlishi mumkin: modul javob bermadi. Uni yana berishdan oldin xaridorning telefoniga yoki E-POS dasturiga yana qarang.',
    'app.code-refused':
      'Xaridorning telefoniga qaramaguncha yangi kod olmang: u shu kod bilan toʻlagan boʻlishi mumkin. Pul yechilgan boʻlsa, toʻlovni yopib, qayta oching. Modul javobi: {advice}',
    'app.refused':
      'Fiskal modul rad etdi: «{advice}». Pul oldingi urinishda qaytgan boʻlishi mumkin: xaridorning telefoniga qarang yoki qaytarishni E-POS dasturidan qidiring.',
    'app.yes-paid': 'Ha, pul yechildi',
    'app.yes-returned': 'Ha, pul qaytdi',
    'app.not-paid': 'Yoʻq, yechilmadi',
    'app.not-returned': 'Yoʻq, qaytmadi',
    'app.look-again-paid':
      'Fiskal modul javob bermadi, pul keyinroq yechilgan boʻlishi mumkin. Boshqa kod yoki pul olishdan oldin xaridorning telefoniga yana qarang. Yechilgan boʻlsa, kassa shu tovarlar sotuvini yozadi, keyin qoʻshilganlari chekda qoladi.',
    'app.look-again-returned':
      'Fiskal modul javob bermadi, pul keyinroq qaytgan boʻlishi mumkin. Uni yana berishdan oldin xaridorning telefoniga yoki E-POS dasturiga yana qarang. Qaytgan boʻlsa, kassa shu tovarlar qaytarilganini yozadi, keyin qoʻshilganlari chekda qoladi.',
    'app.whose': 'Bu {time} da {app} orqali toʻlagan xaridormi?',
    'app.whose-text':
      'U shunday tovarlar uchun {sum} toʻlagan, fiskal modul esa javob bermagan: pul yechilgan boʻlishi mumkin. Kassa oldida boshqa xaridor boʻlsa, bu unga tegishli emas.',
    'app.his': 'Ha, oʻsha',
    'app.of-another': 'Yoʻq, boshqa xaridor',
    'app.remove': 'Tovar chekdan olib tashlansinmi?',
    'app.remove-yes': 'Olib tashlash',
    'app.remove-no': 'Qoldirish',
    'app.clear-paid':
      'Bu chek uchun {app} orqali toʻlangan boʻlishi mumkin: {sum}, {time}. Fiskal modul javob bermadi, shuning uchun xaridorning telefoniga qarang. Pul yechilgan boʻlsa, tovarlarni chekda qoldiring va toʻlovni oching: kassa sotuvni yozadi. Aks holda u smena yopilishidan oldin bu pulni eslatadi.',
    'app.clear-returned':
      'Bu tovarlar uchun pul {app} orqali qaytgan boʻlishi mumkin: {sum}, {time}. Fiskal modul javob bermadi, shuning uchun xaridorning telefoniga qarang. Qaytgan boʻlsa, tovarlarni chekda qoldiring va pul qaytarishni oching: kassa uni yozadi. Aks holda u smena yopilishidan oldin bu pulni eslatadi.',
    'app.compare-paid': '{app} orqali {sum} toʻlovini tekshiring',
    'app.compare-returned': '{app} orqali {sum} qaytarilganini tekshiring',
    'app.compare-paid-text':
      'Fiskal modul javob bermadi, kassir esa pul yechilganini koʻrmadi. Bu toʻlovni E-POS dasturidan qidiring. U yerda boʻlsa-yu, xaridor yana toʻlagan yoki tovarsiz ketgan boʻlsa, uni kassada emas, oʻsha yerda qaytaring.',
    'app.compare-returned-text':
      'Fiskal modul javob bermadi, kassir esa pul qaytganini koʻrmadi. Bu qaytarishni E-POS dasturidan qidiring. U yerda boʻlsa-yu, pul ikki marta qaytgan yoki tovar xaridorda qolgan boʻlsa, bu pulni qaytarib berishini soʻrang.',
    'app.compared': 'Tekshirildi',
    'aside.paid':
      'Tovarlar xaridorda boʻlsa, sotuvni yozing: kechiktirilgan chekni davom ettiring va toʻlovini oching. «Tekshirildi» deb javob bersangiz, bu chek smena bilan birga oʻchiriladi.',
    'aside.returned':
      'Kassa bu qaytarishni hali yozmagan boʻlsa, kechiktirilgan chekni davom ettiring va pul qaytarishni oching. «Tekshirildi» deb javob bersangiz, bu chek smena bilan birga oʻchiriladi.',
  },
});
