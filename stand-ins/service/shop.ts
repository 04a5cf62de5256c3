/*
 * Builds the sample account from fixed lists: folders, goods, cashiers, customers, discounts,
 * orders, gift cards and stores. `createShop` makes the goods first, then adapts them to the
 * country and multiplies them to the wanted count, while customers feed discounts and orders. Ids
 * are hashes of names or numbers, which lets separate parts refer to one another without a lookup.
 * Folders come into being when their path is first asked for, so their list is read last.
 */
import { createHash } from 'node:crypto';
import type {
  ServiceCashier,
  ServiceCounterparty,
  ServiceCustomerOrder,
  ServiceDiscount,
  ServiceFolder,
  ServiceGood,
  ServiceStore,
  ServiceStoreSettings,
} from '#api/contract.ts';
import { MarkType, PaymentItemType } from '#shared/domain/goods.ts';
import { TaxSystem } from '#shared/domain/tax-systems.ts';
import { MARKED_SAMPLES } from '../marking/sample-goods.ts';
import { BUNDLES, PACKS, SECTIONS, SIZED } from './goods-list.ts';
import { List, now } from './list.ts';
import type { Picture } from './pictures.ts';

export const PRICE_TYPE = 'Цена продажи';
const DAY = 86_400_000;

export type GiftCard = {
  name: string;
  status: string;
  expireDate?: string;
  currentBalance: number;
  initialBalance: number;
};

export type Shop = ReturnType<typeof createShop>;

/** The same name gives the same id at each start, so that a register finds its goods again. */
export function idOf(name: string): string {
  const hash = createHash('sha1').update(name).digest('hex');
  // The text has the shape of a version 5 UUID: the hash's digits at places 12 and 16 give way to
  // "5" and "a", and 32 of its 40 digits span the rest.
  return `${hash.slice(0, 8)}-${hash.slice(8, 12)}-5${hash.slice(13, 16)}-a${hash.slice(17, 20)}-${hash.slice(20, 32)}`;
}

/**
 * A whole number from 0 to 2^32 - 1 that stays the same between starts, so a product keeps its
 * colour and its opening stock.
 */
const numberOf = (text: string) => createHash('sha1').update(text).digest().readUInt32BE();

/** The first ones belong to the marked samples, whose codes people type. */
const FIRST_BARCODE = 100;

function barcode(number: number): string {
  // Twelve digits: the prefix 460 and nine from the number. Number 1 gives 460000000101.
  const digits = `460${String(FIRST_BARCODE + number).padStart(9, '0')}`;
  // The check digit of EAN-13: weights 1 and 3 alternate from the left. For 460000000101 that is 4
  // + 18 + 3 + 3 = 28, so 2 is appended. The outer remainder turns a 10 into 0.
  const sum = Array.from(digits).reduce((total, digit, place) => total + Number(digit) * (place % 2 ? 3 : 1), 0);
  return digits + ((10 - (sum % 10)) % 10);
}

/**
 * Rounding removes what floating point adds, as in 1.1 * 100. A missing price, an empty text,
 * becomes 0.
 */
const kopecks = (roubles: number | string) => Math.round(Number(roubles) * 100);

/** "Молоко {1 л=90|2 л=170}" is two goods with their prices. */
function readGoods(text: string): { name: string; price: number }[] {
  return text
    .trim()
    .split('\n')
    .flatMap((line) => {
      // A line without braces doesn't match, so `start` is empty and the whole line is the one
      // choice. With braces, the text before them goes in front of each label, its trailing space
      // included: "Молоко 1 л" at 9000 and "Молоко 2 л" at 17000.
      const [, start = '', choices = line] = /^(.*)\{(.*)\}$/.exec(line.trim()) ?? [];
      return choices.split('|').map((choice) => {
        const [label = '', price = ''] = choice.trim().split('=');
        return { name: start + label, price: kopecks(price) };
      });
    });
}

function createFolders() {
  const folders = new Map<string, ServiceFolder>();
  // Registers the folder and, by calling itself, those above it, so naming "A/B" also creates "A".
  // Asking again overwrites the entry with an equal one. The id comes from the whole path, so
  // folders of the same name under different parents stay apart.
  const idOfPath = (path: string): string => {
    const parent = path.includes('/') ? path.slice(0, path.lastIndexOf('/')) : undefined;
    const parentId = parent && idOfPath(parent);
    const folder = { id: idOf(`folder ${path}`), name: path.slice(path.lastIndexOf('/') + 1), parentId };
    folders.set(folder.id, folder);
    return folder.id;
  };
  // The iterator reads the map as it is walked, so it should be used after the last call of
  // `idOfPath`.
  return { idOfPath, all: () => folders.values() };
}

function createGoods(apiUrl: string, idOfPath: (path: string) => string): ServiceGood[] {
  const goods: ServiceGood[] = [];

  function add(name: string, price: number, picture: Picture, fields: Partial<ServiceGood>): ServiceGood {
    // The position in the list decides the code and the generated barcode, but not the id. A
    // product inserted in the middle shifts the codes and barcodes of those behind it.
    const number = goods.length + 1;
    const colour = numberOf(name) % 10;
    // Services and bundles get no stock, and `Documents` then leaves their stock alone when they
    // are sold.
    const isStocked = fields.kind === undefined || fields.kind === 'product' || fields.kind === 'variant';
    const image = `${apiUrl}/picture/${picture}/${colour}`;
    // The fields are spread last and win over the defaults. A product with its own packaging gets
    // no piece barcode unless the fields bring one.
    const good: ServiceGood = {
      id: idOf(`good ${name}`),
      kind: 'product',
      name,
      code: String(number).padStart(5, '0'),
      barcodes: fields.packaging || fields.kind === 'service' ? [] : [barcode(number)],
      uom: 'шт',
      packaging: 'piece',
      salePrices: { [PRICE_TYPE]: price },
      vat: 10,
      paymentItemType: PaymentItemType.Good,
      image: { miniature: image, full: image },
      ...(isStocked && { stock: 5 + (numberOf(name) % 80), reserve: 0 }),
      favorite: number % 9 === 0,
      ...fields,
    };
    goods.push(good);
    return good;
  }

  for (const { path, picture, vat = 10, common, goods: text } of SECTIONS) {
    const folderId = idOfPath(path);
    for (const { name, price } of readGoods(text)) {
      const good = add(name, price, picture, { folderId, vat, ...common });
      const pack = PACKS[name];
      // The good is already in the list, so its length equals the good's number: the 12th good has
      // pack number 900012. The offset keeps packs clear of single goods while there are fewer
      // than 900000 of these.
      if (pack) good.packs = [{ id: idOf(`pack ${name}`), ...pack, barcode: barcode(900_000 + goods.length) }];
    }
  }
  for (const { name: productName, price, sizes } of SIZED.goods) {
    // One object shared by the variants of all sizes; each size is a good of its own with its own
    // stock and barcode.
    const product = {
      id: idOf(`product ${productName}`),
      name: productName,
      code: `ОБ-${numberOf(productName) % 1000}`,
    };
    for (const size of sizes) {
      add(`${productName} (${size})`, kopecks(price), SIZED.picture, {
        kind: 'variant',
        folderId: idOfPath(SIZED.path),
        vat: 20,
        markType: SIZED.markType,
        article: `${product.code}-${size}`,
        attributes: [`Размер: ${size}`],
        product,
      });
    }
  }
  for (const { name, price, markType, barcode: code, sold } of MARKED_SAMPLES) {
    const folderId = idOfPath('Образцы маркировки');
    const isExcised = markType === MarkType.TOBACCO || markType === MarkType.BEER_ALCOHOL;
    const excise = isExcised && { paymentItemType: PaymentItemType.ExcisableGood };
    // These three are taken out because they are turned into packs below; the remaining fields go
    // onto the good as they are.
    const { itemsInPack, carton, glasses, ...unit } = sold ?? {};
    // With `partialDisposal` set, `Documents` takes single items out of a marked pack and reads
    // the pack's size from the first entry of `packs`.
    const pack = itemsInPack && {
      partialDisposal: true,
      packs: [{ id: idOf(`pack ${name}`), name: `пачка ${itemsInPack} шт`, quantity: itemsInPack, barcode: code }],
    };
    const cartons = carton && {
      packs: [{ id: idOf(`carton ${name}`), name: 'блок 10 пачек', quantity: 10, barcode: carton }],
    };
    // A glass is a pack whose quantity is its litres: 0.5 is named "0,5 л" and takes half a litre
    // from stock.
    const packs = glasses?.map((litres) => ({
      id: idOf(`glass ${litres} ${name}`),
      name: `${String(litres).replace('.', ',')} л`,
      quantity: litres,
    }));
    // Each later spread replaces an earlier `packs`, so glasses win over a carton, and a carton
    // over the pack of items.
    const own = { ...excise, ...unit, ...pack, ...cartons, ...(packs && { packs }) };
    add(name, price, 'pack', { folderId, vat: 20, markType, barcodes: [code], ...own });
  }
  // Collected before the bundles are added, so a bundle can't contain another one. A part whose
  // name is not among the goods stops the start with an error.
  const byName = new Map(goods.map((good) => [good.name, good]));
  for (const { name, price, parts } of BUNDLES) {
    add(name, kopecks(price), 'tea', {
      kind: 'bundle',
      folderId: idOfPath('Чай, кофе, сладости'),
      components: Object.entries(parts).map(([part, quantity]) => {
        const { id, kind } = byName.get(part)!;
        return { id, kind, quantity };
      }),
    });
  }
  // One product is sold out, so that a shop which watches its stock has something to refuse.
  byName.get('Лаваш тонкий, 200 г')!.stock = 0;
  return goods;
}

const SYLLABLES = ['ма', 'ли', 'ро', 'та', 'ве', 'ко', 'ну', 'са', 'ди', 'ге', 'по', 'лу', 'ры', 'би', 'фе', 'зо'];

/** Names of brands that never end: two to four syllables out of a number. */
function brand(number: number): string {
  const length = 2 + (number % 3);
  // The syllables are the base-16 digits of a third of the number, lowest first. For 301 the
  // length is 3 and the digits of 100 are 4, 6 and 0, which gives "Венума".
  const name = Array.from({ length }, (_, place) => SYLLABLES[Math.floor(number / 3 / 16 ** place) % 16]).join('');
  return name.charAt(0).toUpperCase() + name.slice(1);
}

/** The sample goods under ever new brands, for tries with a large shop. */
function* multiply(goods: readonly ServiceGood[], count: number): Generator<ServiceGood> {
  // A count below the sample's size just shortens the list.
  yield* goods.slice(0, count);
  for (let number = goods.length + 1; number <= count; number++) {
    // Goes round the sample again and again, so the copies keep its mix of folders, prices and
    // mark types.
    const pattern = goods[number % goods.length]!;
    const label = brand(number);
    const name = pattern.name.includes('«')
      ? pattern.name.replace(/«.*?»/, `«${label}»`)
      : `${pattern.name} «${label}»`;
    // The id comes from the number, so two copies with the same name would stay separate. Packs
    // are dropped because their ids and barcodes belong to the pattern.
    yield {
      ...pattern,
      id: idOf(`good ${number}`),
      name,
      code: String(number).padStart(5, '0'),
      article: `${label.slice(0, 2).toUpperCase()}-${number % 10_000}`,
      barcodes: pattern.barcodes.length > 0 ? [barcode(number)] : [],
      packs: undefined,
      favorite: false,
    };
  }
}

const CASHIERS: [lastName: string, firstName: string, middleName?: string][] = [
  ['Соколова', 'Анна', 'Сергеевна'],
  ['Фёдоров', 'Пётр', 'Ильич'],
  ['Каримова', 'Нилуфар'],
];

/**
 * Zero points means a member without points, while `undefined` means no member at all. Debts are
 * written in roubles and stored in kopecks.
 */
const CUSTOMERS: [name: string, points?: number, debt?: number][] = [
  ['Абрамова Ольга Николаевна', 1250],
  ['Белов Игорь Петрович', 80],
  ['Воронина Светлана Юрьевна', 0, 1500],
  ['Гусев Артём Олегович', 430],
  ['Дмитриева Мария Андреевна', 2100],
  ['Егоров Константин Львович'],
  ['Жукова Елена Викторовна', 15],
  ['Зайцев Роман Сергеевич', 640, 320.5],
  ['Ильина Ксения Павловна'],
  ['Ковалёв Денис Игоревич', 975],
  ['Лебедева Татьяна Ивановна', 55],
  ['ООО «Кафе у моста»', undefined, 12_400],
];

/** Whoever joins the bonus programme begins with some points. */
export const welcomePoints = () => ({ programId: idOf('bonus programme'), programName: 'Свои люди', balance: 300 });

function createCustomers(): ServiceCounterparty[] {
  return CUSTOMERS.map(([name, points, debt], index) => {
    const id = idOf(`customer ${name}`);
    const number = String(index + 1).padStart(2, '0');
    return {
      id,
      meta: { type: 'counterparty', id, idType: 'native' },
      name,
      phone: `+7 900 000-00-${number}`,
      email: `buyer${number}@example.com`,
      discountCardNumber: `20000000${number}`,
      ...(name.startsWith('ООО') && { inn: '5000000000' }),
      ...(points !== undefined && {
        bonus: { ...welcomePoints(), balance: points },
      }),
      ...(debt !== undefined && { debt: kopecks(debt) }),
    };
  });
}

function createOrders(
  goods: readonly ServiceGood[],
  customers: readonly ServiceCounterparty[],
): ServiceCustomerOrder[] {
  const states = [
    { name: 'Новый', color: '#3a86c8' },
    { name: 'Собран', color: '#6a994e' },
    { name: 'Ждёт оплаты', color: '#e08e2b' },
  ];
  return Array.from({ length: 5 }, (_, index) => {
    const positions = Array.from({ length: 2 + index }, (_, place) => {
      // Spreads the positions over the first 200 goods, which must all exist: order 0 takes goods
      // 60 and 77, and the last position of order 4 wraps from 269 to 69.
      const { id, salePrices, vat } = goods[(index * 31 + place * 17 + 60) % 200]!;
      return { goodId: id, quantity: 1 + (place % 3), price: salePrices[PRICE_TYPE]!, vat };
    });
    const sum = positions.reduce((total, { quantity, price }) => total + quantity * price, 0);
    // Order 0 is made now and order 4 four days ago. Every second customer gets an order, which
    // needs at least nine of them.
    return {
      id: idOf(`order ${index}`),
      name: String(index + 1).padStart(5, '0'),
      moment: now(index * DAY),
      counterpartyId: customers[index * 2]!.id,
      state: states[index % states.length]!,
      sum,
      prepaid: index === 2 ? Math.round(sum / 2) : 0,
      positions,
    };
  });
}

/**
 * `createShop` copies these cards, since `Documents` changes balances in place and another shop in
 * the same process has to start with the full amounts.
 */
const GIFT_CARDS: GiftCard[] = [
  { name: '1001', status: 'CAN_BE_USED', currentBalance: 50_000, initialBalance: 50_000, expireDate: '2099-12-31' },
  { name: '1002', status: 'CAN_BE_USED', currentBalance: 124_550, initialBalance: 300_000 },
  { name: '1004', status: 'CAN_BE_USED', currentBalance: 0, initialBalance: 100_000 },
  { name: '1003', status: 'INVALID', currentBalance: 0, initialBalance: 100_000, expireDate: '2020-12-31' },
];

const STORES = ['Магазин «У дома», Садовая 5', 'Магазин «У дома», вокзал'];

/**
 * Stores are numbered from 0, so the second one is the store that controls its stock. The
 * cashier's id is built by the same rule as in `createShop`; the two must change together.
 */
function createStore(name: string, number: number, country: string): ServiceStore & { settings: ServiceStoreSettings } {
  const id = idOf(`store ${number}`);
  return {
    id,
    name,
    state: { lastCheckMoment: now((number + 1) * DAY) },
    environment: { chequePrinter: { name: 'Пробная касса' }, software: { name: 'Касса', version: '4.355' } },
    settings: {
      id,
      name,
      address: 'г. Москва, ул. Садовая, 5',
      organization: {
        name: 'ООО «У дома»',
        inn: '7700000009',
        payerVat: true,
        advancePaymentVat: 20,
        kktToken: 'sample-kkt-token',
      },
      cloud: false,
      master: true,
      cashierId: idOf(`cashier ${CASHIERS[0]![0]}`),
      markingEnabled: country === 'ru',
      chestnyZnakTrackingRules: [
        { trackingType: MarkType.TOBACCO },
        { trackingType: MarkType.SHOES },
        { trackingType: MarkType.OTP },
        { trackingType: MarkType.MILK, packagingType: ['PIECE', 'WEIGHT'] },
        { trackingType: MarkType.WATER },
        { trackingType: MarkType.SOFT_DRINKS },
        { trackingType: MarkType.BEER_ALCOHOL },
      ],
      sendMarksForCheck: true,
      sendMarksToChestnyZnakOnCloud: false,
      offlineSaleMode: 'ALL',
      isOfflineSaleModeEnabled: true,
      emcInfo: { moment: '2024-01-01 00:00:00', currentEmc: 12_900, oldEmc: 11_700 },
      isAdvancePaymentEnabled: true,
      defaultTaxSystem: TaxSystem.GeneralTaxSystem,
      frRequired: true,
      priceType: PRICE_TYPE,
      isOnlineDiscount: number === 2,
      tobaccoMrcControlType: 'MrcPrice',
      maxDiscountPercent: 30,
      controlShippingStock: number === 1,
      allowSalesFromReserve: false,
      uiControl: {
        controlCashierChoice: true,
        qrPayEnabled: true,
        requiredBirthdate: false,
        requiredEmail: false,
        requiredDiscountCardNumber: false,
        requiredFio: true,
        requiredPhone: true,
        requiredSex: false,
      },
    },
  };
}

/** The groups of Uzbekistan's marking system that the sample goods belong to; the others are sold without a code there. */
const GROUPS_UZ: Partial<Record<MarkType, MarkType>> = {
  TOBACCO: MarkType.TOBACCO,
  WATER: MarkType.WATER,
  SOFT_DRINKS: MarkType.WATER,
  BEER_ALCOHOL: MarkType.BEER,
};

/** The same goods with the rate of the country, and what Uzbekistan wants to know of them. */
function abroad(good: ServiceGood, country: string): ServiceGood {
  // Other countries change the rate alone and keep the mark types.
  if (country !== 'uz') return { ...good, vat: 12 };
  // Draught goods lose their mark type here, and so do groups that `GROUPS_UZ` lacks, such as
  // shoes. Soft drinks become water.
  const { markType, packaging } = good;
  return {
    ...good,
    vat: 12,
    markType: markType && packaging !== 'on-tap' ? GROUPS_UZ[markType] : undefined,
    countryFieldsUz: { classCode: '01905001001000000', packageCode: '1501319', ownerType: 0 },
  };
}

/** What the service knows of the sample account. `apiUrl` is where its pictures lie. */
export function createShop({
  apiUrl,
  goodsCount,
  country = 'ru',
  cashierCount = CASHIERS.length,
}: {
  /**
   * Has no slash at its end, as the picture paths add their own.
   */
  apiUrl: string;
  goodsCount?: number;
  country?: string;
  cashierCount?: number;
}) {
  const folders = createFolders();
  const russian = createGoods(apiUrl, folders.idOfPath);
  // Adapted before being multiplied, so the copies carry the country's rate and marks too.
  const sample = country === 'ru' ? russian : russian.map((good) => abroad(good, country));
  const customers = createCustomers();
  const cashiers = Array.from({ length: cashierCount }, (_, number): ServiceCashier => {
    const [surname, firstName, middleName] = CASHIERS[number % CASHIERS.length]!;
    // Past the listed cashiers the names repeat with a number, as in "Соколова-3". The id is made
    // from the surname, so without the number the cashiers would merge into one.
    const lastName = number < CASHIERS.length ? surname : `${surname}-${number}`;
    const id = idOf(`cashier ${lastName}`);
    return { id, uid: id, lastName, firstName, middleName };
  });
  const discounts: ServiceDiscount[] = [
    {
      id: idOf('tea week'),
      name: 'Неделя чая',
      percent: 10,
      folderIds: [folders.idOfPath('Чай, кофе, сладости/Чай и кофе')],
    },
    {
      id: idOf('neighbours'),
      name: 'Скидка соседям',
      percent: 5,
      counterpartyIds: customers.slice(0, 3).map(({ id }) => id),
    },
  ];
  const goods = new List(multiply(sample, goodsCount ?? sample.length));
  return {
    stores: STORES.map((name, number) => createStore(name, number, country)),
    folders: new List(folders.all()),
    goods,
    cashiers: new List(cashiers),
    customers: new List(customers),
    discounts: new List(discounts),
    /** Of several discounts the buyer gets the greatest; in percent. */
    discountOn(goodId: string, customerId: string): number {
      const good = goods.get(goodId);
      if (!good || good.isDiscountProhibited) return 0;
      // A discount that names no buyers or folders gets the present ones as its list and so fits.
      // Folders are compared with the good's own one, not with those above it.
      const own = discounts.filter(
        ({ counterpartyIds = [customerId], folderIds = [good.folderId] }) =>
          counterpartyIds.includes(customerId) && folderIds.includes(good.folderId!),
      );
      // A neighbour who buys tea has 10 and 5 to choose from and gets 10; the leading 0 answers
      // for a buyer with no discount.
      return Math.max(0, ...own.map(({ percent }) => percent));
    },
    orders: new List(createOrders(sample, customers)),
    giftCards: new Map(GIFT_CARDS.map((card) => [card.name, { ...card }])),
  };
}
