/*
 * Holds the messages for failed requests in Russian and Uzbek, keyed by the kind of failure, and
 * exports what createTxt makes of the two tables.
 */
import { createTxt } from '#shared/texts/texts.ts';

/**
 * Both languages carry the same keys, so a new one needs a text in each. The QR key is apart from
 * the plain network one because its text also says that the payment was not cancelled.
 */
export const httpClientTxt = createTxt({
  ru: {
    'network-error': 'Нет связи с сервисом. Проверьте подключение к интернету',
    'certificate-error': 'Сервис не подтвердил, что это он: проверьте дату и время на компьютере',
    'service-error': 'Сервис временно недоступен. Повторите попытку через несколько минут',
    'unknown-error': 'Не удалось выполнить запрос. Повторите попытку',
    'auth-error': 'Не удалось войти. Проверьте имя пользователя и пароль',
    'qr-cancel-network-error':
      'Нет связи с сервисом: оплата по QR-коду не отменена. Проверьте подключение и повторите отмену',
  },
  uz: {
    'network-error': 'Xizmat bilan aloqa yoʻq. Internetga ulanishni tekshiring',
    'certificate-error': 'Xizmat oʻzini tasdiqlamadi: kompyuterdagi sana va vaqtni tekshiring',
    'service-error': 'Xizmat vaqtincha ishlamayapti. Bir necha daqiqadan soʻng qayta urinib koʻring',
    'unknown-error': 'Soʻrovni bajarib boʻlmadi. Qayta urinib koʻring',
    'auth-error': 'Kirish amalga oshmadi. Foydalanuvchi nomi va parolni tekshiring',
    'qr-cancel-network-error':
      'Xizmat bilan aloqa yoʻq: QR-kod orqali toʻlov bekor qilinmadi. Ulanishni tekshirib, qayta urinib koʻring',
  },
});
