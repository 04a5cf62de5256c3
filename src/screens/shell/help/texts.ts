/*
 * Holds the wording of the help page and the support chat in Russian and Uzbek. Components take a
 * text by its key, and createTxt gives a function for each of the two sets. A key stands under
 * both languages, so a text that is added, renamed or removed has to change in both.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Keys with "logs-progress." belong to the window that follows a sending, though its title is
 * under "help.". UpdaterAction passes values named version and country, so both placeholders have
 * to keep these names in each language. The text under the logs title tells the cashier that the
 * register's log has no passwords or phone numbers; a change in what is logged touches this
 * promise too.
 */
export const helpTxt = createTxt({
  ru: {
    'help.chat-title': 'Спросить поддержку',
    'help.chat-text': 'Сотрудник увидит вашу точку продаж, версию и ККТ: рассказывать о них не нужно.',
    'help.chat-with-support-button': 'Открыть чат',
    'help.logs-title': 'Отправить журналы',
    'help.logs-text': 'Поддержка попросит их при сбое: паролей и телефонов в журнале кассы нет.',
    'help.send-logs-button': 'Отправить журнал кассы',
    'help.send-logs-modal-title': 'Отправка журналов',
    'logs-progress.sending-logs': 'Отправляем журналы. Не закрывайте кассу.',
    'logs-progress.send-logs-completed': 'Журналы отправлены',
    'logs-progress.sign-in-again': 'Вход устарел. Введите пароль, и журналы будут отправлены.',
    'logs-progress.close-window-button': 'Готово',
    'logs-progress.cancel-button': 'Закрыть',
    'help.atol-atol10-tooltip': 'В нём чеки покупателей: отправляйте, если попросила поддержка',
    'help.send-fr-logs-button': 'Отправить журнал ККТ',
    'help.no-fr-logs': 'эта ККТ не отдаёт своего журнала. Отправьте журнал кассы: ответы ККТ есть и в нём.',
    'help.version-label': 'Версия {version}, {country}',
    'help.old-windows-notification':
      'Новые версии кассы не будут работать в этой версии Windows. Установите Windows 10 или 11.',
  },
  uz: {
    'help.chat-title': 'Yordam xizmatidan soʻrash',
    'help.chat-text': 'Xodim savdo nuqtangiz, versiya va KKTni koʻradi: ular haqida aytish shart emas.',
    'help.chat-with-support-button': 'Chatni ochish',
    'help.logs-title': 'Jurnallarni yuborish',
    'help.logs-text': 'Nosozlikda qoʻllab-quvvatlash ularni soʻraydi: kassa jurnalida parol va telefonlar yoʻq.',
    'help.send-logs-button': 'Kassa jurnalini yuborish',
    'help.send-logs-modal-title': 'Jurnallarni yuborish',
    'logs-progress.sending-logs': 'Jurnallar yuborilmoqda. Kassani yopmang.',
    'logs-progress.send-logs-completed': 'Jurnallar yuborildi',
    'logs-progress.sign-in-again': 'Kirish muddati tugagan. Parolni kiriting, jurnallar yuboriladi.',
    'logs-progress.close-window-button': 'Tayyor',
    'logs-progress.cancel-button': 'Yopish',
    'help.atol-atol10-tooltip': 'Unda xaridorlarning cheklari bor: yordam xizmati soʻrasa, yuboring',
    'help.send-fr-logs-button': 'KKT jurnalini yuborish',
    'help.no-fr-logs': 'bu KKT oʻz jurnalini bermaydi. Kassa jurnalini yuboring: KKT javoblari unda ham bor.',
    'help.version-label': 'Versiya {version}, {country}',
    'help.old-windows-notification':
      'Kassaning yangi versiyalari Windowsning bu versiyasida ishlamaydi. Windows 10 yoki 11 oʻrnating.',
  },
});

/**
 * The alert of runHelpDeskEddy, the same whether the request for an id failed or the window didn't
 * open; the log tells more.
 */
export const supportEddyTxt = createTxt({
  ru: { 'run-help-desk-eddy.chat-open-error': 'Не удалось открыть чат. Попробуйте еще раз позже.' },
  uz: { 'run-help-desk-eddy.chat-open-error': 'Chatni ochib bo‘lmadi. Birozdan keyin yana urinib ko‘ring.' },
});
