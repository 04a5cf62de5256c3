/*
 * Holds the Russian and Uzbek wording of the update and makes one lookup of it, `updateAppTxt`,
 * which the screens call with a key. The blocking window's texts and the failure sentence are also
 * exported as plain objects; the lookup takes them in from there, so each is written once. Each
 * key stands under both languages, and names in braces, such as {version}, are the same in both,
 * so a new or renamed one has to be changed twice. The browser test of the screens finds elements
 * by the Russian wording, so some changes of a sentence here need one there.
 */
import { createTxt } from '#shared/texts/texts.ts';

/** The window over a version that may not be used any more. */
export const blockingModalTexts = {
  ru: {
    'blocking-modal.cancel-button': 'Отменить',
    'blocking-modal.downloading-new-version-text': 'Скачивается новая версия Кассы.',
    'blocking-modal.update-app-title': 'Обновление приложения',
    'blocking-modal.update-cash-register-button': 'Обновить Кассу',
    'blocking-modal.update-required-text':
      'Работа с текущей версией Кассы Вармео невозможна. Обновите Кассу, чтобы продолжить работу.',
    'blocking-modal.update-required-title': 'Требуется обновление',
    'blocking-modal.update-restart-message':
      'После скачивания приложение перезапустится и будет установлено обновление.',
  },
  uz: {
    'blocking-modal.cancel-button': 'Bekor qilish',
    'blocking-modal.downloading-new-version-text': 'Kassaning yangi versiyasi yuklab olinmoqda.',
    'blocking-modal.update-app-title': 'Ilovani yangilash',
    'blocking-modal.update-cash-register-button': 'Kassani yangilash',
    'blocking-modal.update-required-text':
      'Varmeo Kassasining joriy versiyasi bilan ishlash mumkin emas. Ishni davom ettirish uchun Kassani yangilang.',
    'blocking-modal.update-required-title': 'Yangilash talab qilinadi',
    'blocking-modal.update-restart-message':
      'Yuklab olingandan so‘ng ilova qayta ishga tushadi va yangilanish o‘rnatiladi.',
  },
} as const;

/**
 * Usable without the lookup, by picking the language directly; the lookup offers the same
 * sentences as `update-app.failed`. It has to stay above `updateAppTxt`, which reads it while the
 * module loads: a `const` read before its own line has run throws, and the module would not load
 * at all. The same holds for `blockingModalTexts`. A third language in the lookup would need its
 * entry in both of these objects too.
 */
export const updateFailedText = {
  ru: 'Не удалось обновить Кассу. Проверьте, есть ли интернет, и попробуйте ещё раз.',
  uz: 'Kassani yangilab boʻlmadi. Internet borligini tekshiring va yana urinib koʻring.',
} as const;

/** Everything that a person reads of a new version. */
export const updateAppTxt = createTxt({
  ru: {
    'app-version-card.installed-version': 'У вас установлена Касса {version} {country}',
    'app-version-card.status-unknown': 'Есть ли новая версия, пока неизвестно',
    'app-version-card.status-up-to-date': 'Касса актуальна',
    'app-version-card.update-available': 'Доступно обновление',
    'app-version-card.update-available-short': 'Касса {version}',
    ...blockingModalTexts.ru,
    'update-app-checker.default-check-for-updates-error-message':
      'Сервер с обновлениями не отвечает, попробуйте еще раз через 10 минут',
    'update-app-checker.default-download-update-error-message':
      'Сервер с обновлениями не отвечает. Когда появится доступ, скачивание возобновится автоматически. Или можете попробовать еще раз вручную прямо сейчас',
    'update-app-checker.idle-text': 'Вы уже используете самую последнюю версию кассы. ',
    'update-app.failed': updateFailedText.ru,
    'update-app.install-button': 'Обновить',
    'update-app.no-room': 'Для новой версии Кассы мало места: удалите лишние файлы с диска компьютера.',
    'update-app.new-version-available': 'Доступна новая версия приложения {version}',
    'update-message-box.install-now-button': 'Обновить сейчас',
    'update-message-box.message': 'Доступно обновление\nКасса {version}',
    'update-message-box.postpone-button': 'Позже',
    'update-message-box.title': 'Доступно обновление Кассы',
    'updater-button.check-for-updates-button': 'Проверить обновление',
    'updater-button.checking': 'Проверяем обновления...',
    'updater-button.download-update-button': 'Скачать',
    'updater-button.downloading': 'Скачиваем обновление...',
    'updater-button.install-now-button': 'Обновить сейчас',
  },
  uz: {
    'app-version-card.installed-version': 'Sizda Kassa {version} {country} o‘rnatilgan',
    'app-version-card.status-unknown': 'Yangi versiya bor-yoʻqligi hozircha nomaʼlum',
    'app-version-card.status-up-to-date': 'Kassa dolzarb',
    'app-version-card.update-available': 'Yangilanish mavjud',
    'app-version-card.update-available-short': 'Kassa {version}',
    ...blockingModalTexts.uz,
    'update-app-checker.default-check-for-updates-error-message':
      'Yangilanish serveri javob bermaydi, 10 daqiqa ichida qayta urinib ko‘ring',
    'update-app-checker.default-download-update-error-message':
      'Yangilanish serveri javob bermaydi. Yangilanish serveri qayta ishga tushganda avtomatik ravishda yuklab olinadi. Yoki qayta urinib ko‘ring.',
    'update-app-checker.idle-text': 'Sizda hozirda eng so‘nggi versiya ishlatilmoqda. ',
    'update-app.failed': updateFailedText.uz,
    'update-app.install-button': 'Yangilash',
    'update-app.no-room': 'Kassaning yangi versiyasi uchun joy kam: kompyuter diskidan keraksiz fayllarni oʻchiring.',
    'update-app.new-version-available': 'Yangilanish mavjud {version}',
    'update-message-box.install-now-button': 'Hozir yangilash',
    'update-message-box.message': 'Yangilanish mavjud\nKassa {version}',
    'update-message-box.postpone-button': 'Keyinroq',
    'update-message-box.title': 'Kassa yangilanishi mavjud',
    'updater-button.check-for-updates-button': 'Yangilanishni tekshirish',
    'updater-button.checking': 'Yangilanishlarni tekshirish...',
    'updater-button.download-update-button': 'Yuklab olish',
    'updater-button.downloading': 'Yangilanish yuklab olinmoqda...',
    'updater-button.install-now-button': 'Hozir yangilash',
  },
});
