import { createTxt } from '#shared/texts/texts.ts';

/** The texts of the sale screen; what the sales core alone shows stands in its own dictionary. */
export const demandTxt = createTxt({
  ru: {
    'demand-assortment-search.search-input-placeholder': 'Название, код, штрихкод',
    'demand-assortment-search.tile-view-button': 'Плитка',
    'demand.mode-switcher.list-button-title': 'Список',
    'assortment-search.groups-button-title': 'Группы',
    'assortment-search.several-found': 'Нашлось несколько товаров. Выберите нужный: ↑ ↓ и Enter.',

    'create-counterparty.cashier-verification-code-entry-screen-message':
      'Покупатель получил код в СМС. Попросите назвать его и введите здесь.',

    'discount-select-modal.title': 'Скидка на чек',
    'discount-select-modal.subtotal-label': 'Сумма чека',
    'discount-select-modal.percentage-label': 'Процент',
    'discount-select-modal.amount-label': 'Сумма',
    'discount-select-modal.discount-error-message': 'Скидка не может быть больше {maxDiscount}%',
    'discount-select-modal.limited-by-goods':
      'Скидка не больше {maxDiscount}%: в чеке есть товары без скидок или уже со скидкой',
    'discount-select-modal.price-with-discount-heading': 'К оплате',
    'discount-select-modal.save-button': 'Сохранить',

    'mixed-payment.title-demand': 'Смешанная оплата',
    'mixed-payment.return-title': 'Смешанный возврат',
    'mixed-payment.to-pay-label': 'К оплате',
    'mixed-payment.return-label': 'К возврату',
    'mixed-payment.remaining-amount-to-pay': 'Осталось',
    'mixed-payment.cash-label': 'Наличными',
    'mixed-payment.cash-taken': 'Наличными уже взято {sum}. Введите всю сумму наличных, вместе с ними.',
    'mixed-payment.noncash-label': 'Картой',
    'mixed-payment.change-label': 'Сдача',
    'mixed-payment.pay-button': 'Оплатить',
    'mixed-payment.make-refund-button': 'Вернуть деньги',
    'mixed-payment.insufficient-sum-error': 'Внесённой суммы не хватает',
    'demand-payment.excesses-noncash-sum-error': 'Картой нельзя оплатить больше суммы чека',

    'receipt-body.add-to-receipt-tip': 'Отсканируйте товар или выберите его в списке',
    'receipt-body.payment-tip-click-items': 'Чек пуст',
    'receipt-body.different-tax-systems-warning':
      'Товары из разных систем налогообложения: покупатель получит несколько чеков',
    'receipt-body.discount-corrected-warning': 'Скидка уменьшена до наибольшей разрешённой',
    'receipt-body.marking-codes-check-disabled-warning': 'Проверка кодов маркировки отключена',
    'receipt-body.turn-on-button': 'Включить',
    'receipt-body.emergency-mode-error':
      'ККТ не включила проверку кодов маркировки. Проверьте связь с ней и перезапустите кассу.',
    'receipt-body.positions-label': 'Позиции чека',
    'receipt-body.prepayment-receipt-not-printed': 'Чек на предоплату не печатается',
    'prepayment-receipt-not-printing': 'Чек на предоплату не печатается',
    'prepayment-will-not-be-sent-Kaspi-terminal': 'Предоплата не отправится на терминал Kaspi',

    'price-discount-total.price-label': 'Цена',
    'price-discount-total.total-label': 'Сумма',
    'returned-operation-badge.returned-text': 'Возвращён',

    'counterparty-search-ui.name': 'Имя',
    'counterparty-search-ui.table-header-card': 'Карта',
    'counterparty-search-ui.phone': 'Телефон',
    'counterparty-search-ui.email': 'Эл. почта',
    'counterparty-search-ui.discount': 'Скидка',
    'counterparty-search-ui.debt': 'Долг',

    // Whoever needs the hint reads no Russian.
    'uz-language-hint.message': 'Kassa oʻzbek tilida ham ishlaydi.',
    'uz-language-hint.settings-button': 'Oʻzbekchaga oʻtish',
  },
  uz: {
    'demand-assortment-search.search-input-placeholder': 'Nomi, kodi, shtrix-kodi',
    'demand-assortment-search.tile-view-button': 'Plitka',
    'demand.mode-switcher.list-button-title': 'Roʻyxat',
    'assortment-search.groups-button-title': 'Guruhlar',
    'assortment-search.several-found': 'Bir nechta tovar topildi. Keraklisini tanlang: ↑ ↓ va Enter.',

    'create-counterparty.cashier-verification-code-entry-screen-message':
      'Xaridorga SMS orqali kod keldi. Uni soʻrab, shu yerga kiriting.',

    'discount-select-modal.title': 'Chekka chegirma',
    'discount-select-modal.subtotal-label': 'Chek summasi',
    'discount-select-modal.percentage-label': 'Foiz',
    'discount-select-modal.amount-label': 'Summa',
    'discount-select-modal.discount-error-message': 'Chegirma {maxDiscount}% dan oshmasligi kerak',
    'discount-select-modal.limited-by-goods':
      'Chegirma {maxDiscount}% dan oshmasligi kerak: chekda chegirmasiz yoki chegirmali tovarlar bor',
    'discount-select-modal.price-with-discount-heading': 'Toʻlovga',
    'discount-select-modal.save-button': 'Saqlash',

    'mixed-payment.title-demand': 'Aralash toʻlov',
    'mixed-payment.return-title': 'Aralash qaytarish',
    'mixed-payment.to-pay-label': 'Toʻlovga',
    'mixed-payment.return-label': 'Qaytarishga',
    'mixed-payment.remaining-amount-to-pay': 'Qoldi',
    'mixed-payment.cash-label': 'Naqd',
    'mixed-payment.cash-taken': 'Naqd {sum} olingan. Naqd pulning hammasini, shu bilan birga kiriting.',
    'mixed-payment.noncash-label': 'Karta',
    'mixed-payment.change-label': 'Qaytim',
    'mixed-payment.pay-button': 'Toʻlash',
    'mixed-payment.make-refund-button': 'Pulni qaytarish',
    'mixed-payment.insufficient-sum-error': 'Kiritilgan summa yetarli emas',
    'demand-payment.excesses-noncash-sum-error': 'Karta bilan chek summasidan koʻp toʻlab boʻlmaydi',

    'receipt-body.add-to-receipt-tip': 'Tovarni skanerlang yoki roʻyxatdan tanlang',
    'receipt-body.payment-tip-click-items': 'Chek boʻsh',
    'receipt-body.different-tax-systems-warning':
      'Tovarlar turli soliq tizimlariga tegishli: xaridor bir nechta chek oladi',
    'receipt-body.discount-corrected-warning': 'Chegirma ruxsat etilgan eng katta miqdorgacha kamaytirildi',
    'receipt-body.marking-codes-check-disabled-warning': 'Markirovka kodlarini tekshirish oʻchirilgan',
    'receipt-body.turn-on-button': 'Yoqish',
    'receipt-body.emergency-mode-error':
      'KKT markirovka kodlarini tekshirishni yoqmadi. U bilan aloqani tekshiring va kassani qayta ishga tushiring.',
    'receipt-body.positions-label': 'Chek pozitsiyalari',
    'receipt-body.prepayment-receipt-not-printed': 'Oldindan toʻlov cheki chop etilmaydi',
    'prepayment-receipt-not-printing': 'Oldindan toʻlov cheki chop etilmaydi',
    'prepayment-will-not-be-sent-Kaspi-terminal': 'Oldindan toʻlov Kaspi terminaliga yuborilmaydi',

    'price-discount-total.price-label': 'Narx',
    'price-discount-total.total-label': 'Summa',
    'returned-operation-badge.returned-text': 'Qaytarilgan',

    'counterparty-search-ui.name': 'Ism',
    'counterparty-search-ui.table-header-card': 'Karta',
    'counterparty-search-ui.phone': 'Telefon',
    'counterparty-search-ui.email': 'Elektron pochta',
    'counterparty-search-ui.discount': 'Chegirma',
    'counterparty-search-ui.debt': 'Qarz',

    'uz-language-hint.message': 'Kassa oʻzbek tilida ham ishlaydi.',
    'uz-language-hint.settings-button': 'Oʻzbekchaga oʻtish',
  },
});
