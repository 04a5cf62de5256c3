import { createTxt } from '#shared/texts/texts.ts';

/** Everything that the cashier reads of the local module. */
export const offlineCheckMarkTxt = createTxt({
  ru: {
    'offline-check-mark.unknown-error': 'Неизвестная ошибка',
    'offline-check-mark.connection-error': 'Нет связи с локальным модулем. Проверьте, что он запущен',
    'offline-check-mark.invalid-credentials-error':
      'Локальный модуль не принял логин или пароль. Проверьте их в настройках точки продаж',
    'offline-check-mark.security-token-validation-error': 'Локальный модуль не принял токен кассы',
    'offline-check-mark.error-data-not-found': 'Данные не найдены',
    'offline-check-mark.invalid-system-status-error': 'Локальный модуль ещё не готов к работе',
    'offline-check-mark.offline-check-impossible-error': 'Проверить код без интернета нельзя',
    'offline-check-mark.sale-registration-impossible-already-registered': 'Продажа уже зарегистрирована',
    'offline-check-mark.sale-registration-not-found-error': 'Продажа не найдена',
    'offline-check-mark.db-cards-ki-not-installed-error': 'База кодов маркировки не загружена',
    'offline-check-mark.request-rejected-db-download-not-required': 'База уже загружена, загружать её снова не нужно',
    'offline-check-mark.configuration-database-not-installed-error': 'База настроек локального модуля не загружена',
    'offline-check-mark.db-file-download-required': 'Нужно загрузить базу локального модуля',
    'offline-check-mark.service-unavailable-error': 'Локальный модуль временно недоступен',
    'offline-check-mark.internal-local-module-error': 'Внутренняя ошибка локального модуля',
    'offline-check-mark.error-missing-required-parameter': 'В запросе нет обязательного параметра',
    'offline-check-mark.invalid-parameter-value': 'Неверное значение параметра',
    'offline-check-mark.invalid-request-parameters': 'Неверные параметры запроса',
    'offline-check-mark.error-message.only-one-value-must-be-specified': 'Нужно указать только одно значение',
    'offline-check-mark.kpp-parameter-for-legal-entities-only': 'КПП указывают только юридические лица',
    'offline-check-mark.diagnostic-screen-status-fallback-error': 'Локальный модуль сообщил о неизвестной ошибке',
    'offline-check-mark.init-fallback-error': 'Не удалось инициализировать локальный модуль',
    'offline-check-mark.fallback-text': 'Нет данных',

    'diagnostic-screen.local-honest-sign-module': 'Локальный модуль системы маркировки',
    'offline-check-mark.diagnostic-screen-status-mapper.module-works-correctly': 'Модуль работает',
    'diagnostic-screen-status-mapper.module-initialization-message':
      'Модуль готовится к работе. Продавать можно, пока есть интернет',
    'diagnostic-screen-status-mapper.module-not-working-message':
      'Модуль не настроен. Касса настраивает его сама, это занимает несколько минут',
    'offline-check-mark.sync-error-message': 'Модуль не может обновить данные. Проверьте интернет на его компьютере',
    'offline-check-mark.failure': 'Модуль не работает. Инициализируйте его заново',
    'diagnostic-screen-status-mapper.module-error-base': 'Модуль не работает. ',

    'module-diagnostic-info.module-diagnostic-button': 'Проверить модуль',
    'diagnostic-screen.local-module-diagnostic-title': 'Диагностика локального модуля',
    'diagnostic-screen.configuration-details': 'Настройки',
    'diagnostic-screen.system-status': 'Состояние',
    'module-diagnostic-info.statistics-title': 'Статистика',
    'diagnostic-screen.copy-to-clipboard-button': 'Скопировать',
    'diagnostic-screen.text-copied-alert': 'Диагностика скопирована',
    'diagnostic-screen.copy-to-clipboard-error': 'Не удалось скопировать диагностику.',
    'offline-check-mark.configuration-details': 'Настройки локального модуля',
    'diagnostic-info-copier.system-status': 'Состояние локального модуля',
    'diagnostic-info-copier.statistics': 'Статистика локального модуля',

    'diagnostic-screen.reinitialization-info-text': 'Если модуль не работает,',
    'diagnostic-screen.reinitialize-module-link': 'инициализируйте его заново',
    'diagnostic-screen.reinitialization-dialog-title': 'Инициализировать модуль заново?',
    'reinitialization-info.operation-duration-text':
      'Это займёт несколько минут. Пока модуль готовится, коды маркировки проверяются только через интернет.',
    'diagnostic-screen.reinitialize-button': 'Инициализировать',
    'diagnostic-screen.cancel-button': 'Отмена',

    'offline-check-mark.remote-settings-info.caption': 'Эти настройки меняют в Вармео, в карточке точки продаж',
    'remote-settings-info.offline-and-online-sale-switch': 'Продавать маркированные товары и без интернета',
    'remote-settings-info.login-label': 'Логин:',
    'remote-settings-info.address-label': 'Адрес:',

    'notification.settings-button': 'Открыть настройки',
    'offline-check-mark.chz-local-module-out-of-date-error-text':
      'Локальный модуль системы маркировки устарел. Обновите его, чтобы продавать маркированные товары без интернета',
    'offline-check-mark.chz-local-module-not-working-error-text':
      'Локальный модуль системы маркировки не работает: без интернета коды не проверяются',
  },
  uz: {
    'offline-check-mark.unknown-error': 'Nomaʼlum xato',
    'offline-check-mark.connection-error': 'Lokal modul bilan aloqa yoʻq. U ishga tushirilganini tekshiring',
    'offline-check-mark.invalid-credentials-error':
      'Lokal modul login yoki parolni qabul qilmadi. Ularni savdo nuqtasi sozlamalarida tekshiring',
    'offline-check-mark.security-token-validation-error': 'Lokal modul kassa tokenini qabul qilmadi',
    'offline-check-mark.error-data-not-found': 'Maʼlumotlar topilmadi',
    'offline-check-mark.invalid-system-status-error': 'Lokal modul hali ishga tayyor emas',
    'offline-check-mark.offline-check-impossible-error': 'Kodni internetsiz tekshirib boʻlmaydi',
    'offline-check-mark.sale-registration-impossible-already-registered': 'Savdo allaqachon roʻyxatdan oʻtgan',
    'offline-check-mark.sale-registration-not-found-error': 'Savdo topilmadi',
    'offline-check-mark.db-cards-ki-not-installed-error': 'Markirovka kodlari bazasi yuklanmagan',
    'offline-check-mark.request-rejected-db-download-not-required':
      'Baza allaqachon yuklangan, uni qayta yuklash shart emas',
    'offline-check-mark.configuration-database-not-installed-error': 'Lokal modul sozlamalari bazasi yuklanmagan',
    'offline-check-mark.db-file-download-required': 'Lokal modul bazasini yuklash kerak',
    'offline-check-mark.service-unavailable-error': 'Lokal modul vaqtincha ishlamayapti',
    'offline-check-mark.internal-local-module-error': 'Lokal modulning ichki xatosi',
    'offline-check-mark.error-missing-required-parameter': 'Soʻrovda majburiy parametr yoʻq',
    'offline-check-mark.invalid-parameter-value': 'Parametr qiymati notoʻgʻri',
    'offline-check-mark.invalid-request-parameters': 'Soʻrov parametrlari notoʻgʻri',
    'offline-check-mark.error-message.only-one-value-must-be-specified': 'Faqat bitta qiymat koʻrsatilishi kerak',
    'offline-check-mark.kpp-parameter-for-legal-entities-only': 'KPP ni faqat yuridik shaxslar koʻrsatadi',
    'offline-check-mark.diagnostic-screen-status-fallback-error': 'Lokal modul nomaʼlum xato haqida xabar berdi',
    'offline-check-mark.init-fallback-error': 'Lokal modulni ishga tayyorlab boʻlmadi',
    'offline-check-mark.fallback-text': 'Maʼlumot yoʻq',

    'diagnostic-screen.local-honest-sign-module': 'Markirovka tizimining lokal moduli',
    'offline-check-mark.diagnostic-screen-status-mapper.module-works-correctly': 'Modul ishlayapti',
    'diagnostic-screen-status-mapper.module-initialization-message':
      'Modul ishga tayyorlanmoqda. Internet bor paytda sotish mumkin',
    'diagnostic-screen-status-mapper.module-not-working-message':
      'Modul sozlanmagan. Kassa uni oʻzi sozlaydi, bu bir necha daqiqa oladi',
    'offline-check-mark.sync-error-message':
      'Modul maʼlumotlarni yangilay olmayapti. Uning kompyuterida internetni tekshiring',
    'offline-check-mark.failure': 'Modul ishlamayapti. Uni qayta ishga tayyorlang',
    'diagnostic-screen-status-mapper.module-error-base': 'Modul ishlamayapti. ',

    'module-diagnostic-info.module-diagnostic-button': 'Modulni tekshirish',
    'diagnostic-screen.local-module-diagnostic-title': 'Lokal modul diagnostikasi',
    'diagnostic-screen.configuration-details': 'Sozlamalar',
    'diagnostic-screen.system-status': 'Holati',
    'module-diagnostic-info.statistics-title': 'Statistika',
    'diagnostic-screen.copy-to-clipboard-button': 'Nusxalash',
    'diagnostic-screen.text-copied-alert': 'Diagnostika nusxalandi',
    'diagnostic-screen.copy-to-clipboard-error': 'Diagnostikani nusxalab boʻlmadi.',
    'offline-check-mark.configuration-details': 'Lokal modul sozlamalari',
    'diagnostic-info-copier.system-status': 'Lokal modul holati',
    'diagnostic-info-copier.statistics': 'Lokal modul statistikasi',

    'diagnostic-screen.reinitialization-info-text': 'Agar modul ishlamasa,',
    'diagnostic-screen.reinitialize-module-link': 'uni qayta ishga tayyorlang',
    'diagnostic-screen.reinitialization-dialog-title': 'Modul qayta ishga tayyorlansinmi?',
    'reinitialization-info.operation-duration-text':
      'Bu bir necha daqiqa oladi. Modul tayyor boʻlguncha markirovka kodlari faqat internet orqali tekshiriladi.',
    'diagnostic-screen.reinitialize-button': 'Tayyorlash',
    'diagnostic-screen.cancel-button': 'Bekor qilish',

    'offline-check-mark.remote-settings-info.caption':
      'Bu sozlamalar Varmeoda, savdo nuqtasi kartochkasida oʻzgartiriladi',
    'remote-settings-info.offline-and-online-sale-switch': 'Markirovkalangan tovarlarni internetsiz ham sotish',
    'remote-settings-info.login-label': 'Login:',
    'remote-settings-info.address-label': 'Manzil:',

    'notification.settings-button': 'Sozlamalarni ochish',
    'offline-check-mark.chz-local-module-out-of-date-error-text':
      'Markirovka tizimining lokal moduli eskirgan. Markirovkalangan tovarlarni internetsiz sotish uchun uni yangilang',
    'offline-check-mark.chz-local-module-not-working-error-text':
      'Markirovka tizimining lokal moduli ishlamayapti: internetsiz kodlar tekshirilmaydi',
  },
});
