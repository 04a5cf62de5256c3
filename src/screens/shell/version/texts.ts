import { blockingModalTexts, updateFailedText } from '#maintenance/update/texts.ts';
import { createTxt } from '#shared/texts/texts.ts';

/** What a cashier reads when his version must change. */
export const versionControllerTxt = createTxt({
  ru: {
    ...blockingModalTexts.ru,
    'version-controller.os-update-warning':
      'Новая версия Кассы не работает на этой Windows: обновите Windows до 10 или новее.',
    'version-controller.no-update-available': 'Новой версии пока нет. Попробуйте позже.',
    'version-controller.update-failed': updateFailedText.ru,
  },
  uz: {
    ...blockingModalTexts.uz,
    'version-controller.os-update-warning':
      'Kassaning yangi versiyasi bu Windowsda ishlamaydi: Windowsni 10 yoki undan yangisiga yangilang.',
    'version-controller.no-update-available': 'Hozircha yangi versiya yoʻq. Keyinroq urinib koʻring.',
    'version-controller.update-failed': updateFailedText.uz,
  },
});
