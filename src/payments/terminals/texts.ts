import { createTxt } from '#shared/texts/texts.ts';

/** What the terminals' drivers tell the cashier. A maker's name in a key is only history: its text serves them all. */
export const pinpadDeviceTxt = createTxt({
  ru: {
    'pinpad.unitodi-offline-error-text':
      'Терминал не ответил. Деньги могли списаться: посмотрите последний чек терминала, прежде чем повторять оплату',
    'pinpad.return-unclear':
      'Деньги могли уже вернуться: посмотрите последний чек терминала, прежде чем возвращать их снова',
    'pinpad.return-unreachable':
      'Нет связи с терминалом, деньги не возвращены. Проверьте, что он и его программа включены',
    'pinpad.return-unknown-certificate':
      'Терминал незнаком, деньги не возвращены. Его заменили? Подключите его заново в настройках, «Терминал для карт»',
    'pinpad.return-not-connected':
      'Терминал не подключён к этому компьютеру, деньги не возвращены. Проверьте его кабель и программу банка',
    'pinpad.unreachable-error-text':
      'Нет связи с терминалом, деньги не списаны. Проверьте, что он и его программа включены',
    'pinpad.unknown-certificate':
      'Терминал незнаком, деньги не списаны. Его заменили? Подключите его заново в настройках, «Терминал для карт»',
    'pinpad.connection-error-message': 'Терминал не отвечает. Проверьте адрес, порт и что программа терминала запущена',
    'unitodi-driver.reference-number-required-error':
      'Касса не знает номера той оплаты: сделайте возврат в меню терминала',
    'unitodi-driver.charged-without-number-error':
      'Деньги с карты списаны, но терминал не назвал номер операции. Не повторяйте оплату',
    'unitodi-driver.reference-number-missing-error': 'Не указан номер операции, которую нужно отменить',
    'unitodi-driver.return-running-error': 'По этой оплате уже идёт возврат. Дождитесь его окончания',
    'unitodi-driver.no-slip-error': 'Терминал не прислал последний чек',
    'pinpad.other-terminal-error': 'Эта оплата прошла через другой терминал: верните деньги там',
    'kaspi-client.connection-error-message':
      'Терминал Kaspi не отвечает: проверьте, включён ли он и в одной ли сети с кассой',
    'kaspi-client.address': 'Его адрес в настройках: {address}',
    'pinpad.error-answer': 'Терминал ответил ошибкой {code}',
    'pinpad.look-at-terminal':
      'Терминал не сказал, началась ли операция. Посмотрите на его экран и в его список операций',
    'sberbank-driver.not-connected':
      'Терминал не подключён к этому компьютеру, деньги не списаны. Проверьте его кабель и программу банка',
    'sberbank-driver.not-found': 'Компьютер не видит терминал. Проверьте его кабель и программу банка',
    'ecr-info.cashier-name': 'Касса Вармео',
    'response-codes.operation-approved': 'Операция одобрена',
    'response-codes.operation-declined': 'Операция отклонена',
    'response-codes.declined-with-code': 'Операция отклонена, код {code}',
    'response-codes.low-battery-level': 'Терминал разряжен. Поставьте его на зарядку',
    'response-codes.terminal-busy':
      'Терминал занят. Если он ждёт прошлого покупателя, нажмите на нём «Отмена» и повторите',
    'pinpad-response-codes.configuration-error': 'Терминал настроен неверно. Обратитесь в банк',
    'response-codes.missing-configuration-error': 'Терминал ещё не настроен. Обратитесь в банк',
  },
  uz: {
    'pinpad.unitodi-offline-error-text':
      'Terminal javob bermadi. Pul yechilgan boʻlishi mumkin: toʻlovni takrorlashdan oldin terminalning oxirgi chekini koʻring',
    'pinpad.return-unclear':
      'Pul qaytgan boʻlishi mumkin: qayta qaytarishdan oldin terminalning oxirgi chekini koʻring',
    'pinpad.return-unreachable':
      'Terminal bilan aloqa yoʻq, pul qaytarilmadi. U va uning dasturi yoqilganini tekshiring',
    'pinpad.return-unknown-certificate':
      'Terminal notanish, pul qaytarilmadi. U almashtirildimi? Uni sozlamalarda, «Karta terminali»da qayta ulang',
    'pinpad.return-not-connected':
      'Terminal bu kompyuterga ulanmagan, pul qaytarilmadi. Uning kabeli va bank dasturini tekshiring',
    'pinpad.unreachable-error-text':
      'Terminal bilan aloqa yoʻq, pul yechilmadi. U va uning dasturi yoqilganini tekshiring',
    'pinpad.unknown-certificate':
      'Terminal notanish, pul yechilmadi. U almashtirildimi? Uni sozlamalarda, «Karta terminali»da qayta ulang',
    'pinpad.connection-error-message':
      'Terminal javob bermayapti. Manzilni, portni va terminal dasturi ishga tushirilganini tekshiring',
    'unitodi-driver.reference-number-required-error':
      'Kassa oʻsha toʻlov raqamini bilmaydi: terminal menyusida qaytaring',
    'unitodi-driver.charged-without-number-error':
      'Pul kartadan yechildi, lekin terminal amal raqamini aytmadi. Toʻlovni takrorlamang',
    'unitodi-driver.reference-number-missing-error': 'Bekor qilinadigan amalning raqami koʻrsatilmagan',
    'unitodi-driver.return-running-error': 'Bu toʻlov boʻyicha qaytarish ketmoqda. Uning tugashini kuting',
    'unitodi-driver.no-slip-error': 'Terminal oxirgi chekni yubormadi',
    'pinpad.other-terminal-error': 'Bu toʻlov boshqa terminal orqali oʻtgan: pulni oʻsha yerda qaytaring',
    'kaspi-client.connection-error-message':
      'Kaspi terminali javob bermayapti: u yoqilganini va kassa bilan bir tarmoqda ekanini tekshiring',
    'kaspi-client.address': 'Sozlamalardagi manzili: {address}',
    'pinpad.error-answer': 'Terminal xato bilan javob berdi: {code}',
    'pinpad.look-at-terminal': 'Terminal amal boshlanganini aytmadi. Uning ekraniga va amallar roʻyxatiga qarang',
    'sberbank-driver.not-connected':
      'Terminal bu kompyuterga ulanmagan, pul yechilmadi. Uning kabelini va bank dasturini tekshiring',
    'sberbank-driver.not-found': 'Kompyuter terminalni koʻrmayapti. Uning kabelini va bank dasturini tekshiring',
    'ecr-info.cashier-name': 'Varmeo kassasi',
    'response-codes.operation-approved': 'Amal maʼqullandi',
    'response-codes.operation-declined': 'Amal rad etildi',
    'response-codes.declined-with-code': 'Amal rad etildi, kod {code}',
    'response-codes.low-battery-level': 'Terminal quvvati kam. Uni quvvatlashga qoʻying',
    'response-codes.terminal-busy':
      'Terminal band. Oldingi xaridorni kutayotgan boʻlsa, unda bekor qiling va takrorlang',
    'pinpad-response-codes.configuration-error': 'Terminal notoʻgʻri sozlangan. Bankka murojaat qiling',
    'response-codes.missing-configuration-error': 'Terminal hali sozlanmagan. Bankka murojaat qiling',
  },
});
