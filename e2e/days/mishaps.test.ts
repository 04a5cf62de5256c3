/*
 * Puts a till with a simulated card terminal through lost answers, silent devices, power cuts and
 * late cards, and checks that the money in the journal agrees with the money at the terminal.
 * openTill builds the shared state: the cable flags say what fails, the answers queue speaks for
 * the cashier, and windows, texts and details record what he was shown. A test sets the flags and
 * queues the answers first, then brings goods and pays, because the program reads both while the
 * payment runs. Tables of mishaps hold the plays and the expected windows, and shared test bodies
 * run them. Sums are in hundredths, so 99,99 on a window is 9_999 here.
 */
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { qrClient } from '#api/page/clients.ts';
import { DeviceNotFound, OutOfPaperException } from '#fiscal/errors.ts';
import { $lastPaid, $order, $requiredSum, $stage, closePayment, payWithEchequeFx } from '#payments/model/payment.ts';
import type { TerminalSlip } from '#payments/terminals/sale-terminal.ts';
import { UnitodiDriver } from '#payments/terminals/unitodi/driver.ts';
import { Mark, Marks, Quantity } from '#receipt/counters.ts';
import { withFields } from '#receipt/produce.ts';
import type { OfflineReceipt } from '#receipt/receipts.ts';
import { decimal, product } from '#receipt/test-shop.fixture.ts';
import type { AskCashier } from '#sales-core/ask-cashier.ts';
import { knowSlip } from '#sales-core/journal/notices.ts';
import type { Sale } from '#sales-core/journal/sale.ts';
import { createId } from '#shared/domain/entity-id.ts';
import { applySettings, Settings } from '#shared/page/settings/settings.ts';
import { openTestDatabase } from '#storage/main/database.fixture.ts';
import { TOKEN } from '../../stand-ins/epos/module.ts';
import { goods } from './goods.ts';
import { createOutside, type Life } from './outside.ts';
import { type Program, REFUSED_CODE, startProgram } from './program.ts';
import { createRandom } from './random.ts';
import { type Line, TERMINALS } from './terminals.ts';

/**
 * The keys of TERMINALS drive the tests, so another maker added there gets the card mishaps by
 * itself. It also needs a pattern in END, which is looked up by the same key.
 */
type Maker = keyof typeof TERMINALS;
const MAKERS = Object.keys(TERMINALS) as Maker[];
/** The answer that tells how a payment or a return has ended. */
const END = { unitodi: /sale|reversal|refund/, sberbank: /4000|4002/, kaspi: /status/ } as const;

/** Milliseconds that the program lets pass, and how many they take here. */
const SHORT: Readonly<Record<number, number>> = { 1000: 20, 3000: 30, 4000: 40, 5000: 300, 12000: 100, 60000: 600 };
/**
 * Taken when the module loads, before openTill replaces the global one. Tests that have to wait
 * for real milliseconds use this function; the replaced one would shorten the delays listed in
 * SHORT.
 */
const { setTimeout: sleep } = globalThis;
/**
 * Bound before the spy in openTill is set, since the spy's own implementation calls it. A call to
 * performance.now there would call the spy again without end.
 */
const now = performance.now.bind(performance);

/** Of a whole window with its buttons: the cashier reads it with a queue before him. */
const MOST_WORDS = 22;

/** Until the question is withdrawn. */
const WAIT = 'wait';
/**
 * True and false are the two buttons, undefined is a window left without an answer, and WAIT keeps
 * the window open until the program withdraws it.
 */
type Answer = boolean | undefined | typeof WAIT;

type Terminal = Awaited<ReturnType<(typeof TERMINALS)[Maker]>>;

/**
 * Pass a known terminal when the test must reach the device behind the till's back; otherwise a
 * new one is made for the maker. The program has already started and recovered when this returns.
 */
async function openTill(maker: Maker, known?: Terminal) {
  // Delays listed in SHORT are shortened and others pass unchanged: 60000 becomes 600, while 1500
  // stays 1500. The properties of the real function are copied onto the replacement for code that
  // looks them up there.
  vi.stubGlobal(
    'setTimeout',
    Object.assign((work: () => void, time = 0, ...rest: []) => sleep(work, SHORT[time] ?? time, ...rest), sleep),
  );
  // The measured clock has to run ahead together with the shortened timers. At a hundredfold, the
  // 600 real milliseconds that stand for a minute are read as 60 000.
  vi.spyOn(performance, 'now').mockImplementation(() => now() * 100);
  const database = openTestDatabase();
  // The fixed seed makes each run draw the same numbers. The country is read from the settings
  // here, so a test for another country must apply its settings before it calls openTill.
  const outside = createOutside(createRandom(1), database, () => false, {
    isInUzbekistan: Settings.get.rules.hasFiscalModule,
  });
  const terminal = known ?? (await TERMINALS[maker]());
  // The terminal stops before the database is disposed of, so that nothing it still does finds the
  // database closed.
  onTestFinished(async () => {
    await terminal.stop();
    database[Symbol.dispose]();
  });
  /** The cables of the terminal, the fiscal register and the network. */
  const cable = {
    isOut: false,
    isLosing: false,
    isBlinking: false,
    isRegisterOut: false,
    isNetworkOut: false,
    // Called once an answer has been lost through isLosing, at the moment when the terminal has
    // done its work and the program doesn't know it. Tests replace it to cut the line or the power
    // exactly then.
    onEnd: () => {},
  };
  // Wraps each exchange with the terminal and decides by the cable flags whether the request
  // arrives and whether its answer comes back. The flags are read at each call, so a test can
  // change them while a payment runs.
  const lineOf =
    (life: Life): Line =>
    async (name, work) => {
      life.live();
      // Work on a file doesn't use the cable, so it goes on even while the terminal is out.
      if (name === 'file') return work();
      const isEnd = END[maker].test(name);
      // Thrown before work is called: the terminal gets no request and can't have charged
      // anything. This is the difference from a lost answer.
      if (cable.isOut) throw new TypeError('terminated');
      // The request is started before the blink is looked at, so the terminal goes on with the
      // payment although the program is told at once that the line has broken.
      const coming = work();
      if (isEnd && cable.isBlinking) {
        // Lowered before the throw, so one request is hit and the program's next questions get
        // through.
        cable.isBlinking = false;
        throw new TypeError('terminated');
      }
      // For a losing line the work is awaited to its end first: the card is charged by then, and
      // just the answer is dropped.
      const answer = await coming;
      if (!isEnd || !cable.isLosing) return answer;
      // One answer is lost for each time the flag is raised. Without an onEnd that sets isOut, the
      // terminal can be asked again right away.
      cable.isLosing = false;
      cable.onEnd();
      throw new TypeError('terminated');
    };
  // Every receipt on its way to the register passes through this function. Without a mishap it
  // just prints.
  let onReceipt: (print: () => Promise<unknown>) => Promise<unknown> = (print) => print();
  const windows: string[] = [];
  const texts: string[] = [];
  /** What stood below the text of each window. */
  const details: (string | undefined)[] = [];
  // Taken from the front, one for each window in the order they open. An empty queue gives
  // undefined, and a promise in it keeps the cashier thinking until it resolves.
  const answers: (Answer | Promise<Answer>)[] = [];
  // A window with too many words is recorded under a title such as "25 words: …", which matches no
  // expected title, so the limit is tested wherever windows are compared. Non-breaking spaces
  // become plain ones, so that expected titles can be typed normally.
  const read = (title: string, ...rest: string[]) => {
    const words = [title, ...rest].join(' ').split(/\s+/).length;
    windows.push(words > MOST_WORDS ? `${words} words: ${title}` : title.replaceAll('\u00a0', ' '));
  };
  // The window is recorded before its answer is awaited, so a test can see that it is open and act
  // while the program still waits.
  const askCashier: AskCashier = async ({ title, text, yes, no = '', ...rest }, withdrawn) => {
    texts.push(text);
    details.push(rest.details);
    read(title, text, yes, no);
    const answer = await answers.shift();
    if (answer !== WAIT) return answer;
    // WAIT also plugs the terminal and the register back in: the device speaks again while the
    // question stands. The promise then ends with undefined when the program aborts the question,
    // and stays pending if it doesn't.
    cable.isRegisterOut = cable.isOut = false;
    return new Promise((resolve) => withdrawn?.addEventListener('abort', () => resolve(undefined)));
  };
  const till = {
    ...{ outside, terminal, cable, windows, texts, details, answers, read },
    /** Another account has used the terminal. */
    isShared: false,
    program: undefined as unknown as Program,
    // Begins a new life and starts a program in it. Called again after a power cut it is the
    // restart: terminal, outside and database stay the same, so the new program finds what the old
    // one had stored.
    async start() {
      const life = outside.begin();
      const opened = terminal.open(lineOf(life));
      const call = life.send as (...call: unknown[]) => Promise<unknown>;
      // A register that is out refuses before the call is made. Receipts take the way through
      // onReceipt, where print() can put a mishap, and other calls go straight on.
      const send = (async (name, ...payload) => {
        if (cable.isRegisterOut) throw DeviceNotFound;
        return name === 'receipt' ? onReceipt(() => call(name, ...payload)) : call(name, ...payload);
      }) as Life['send'];
      till.program = await startProgram({
        ...life,
        send,
        post: (document) => (cable.isNetworkOut ? Promise.reject(new TypeError('terminated')) : life.post(document)),
        terminal: opened,
        terminalName: opened.filename,
        // isShared is read when the totals are compared, not when the program starts, so a test
        // may set it later.
        reconcile: async () => ({ slip: await opened.compare(), isShared: till.isShared }),
        askCashier(...question) {
          life.live();
          return askCashier(...question);
        },
      });
      // What was left open by an earlier life is taken up before the test goes on.
      await till.program.recover();
    },
    /** The next receipt is printed so. */
    print(how: typeof onReceipt) {
      // The normal way is restored before the mishap runs, so one receipt is hit. In the case
      // without paper, the first payCash is refused and the second one prints.
      onReceipt = (print) => {
        onReceipt = (next) => next();
        return how(print);
      };
    },
    // Closes the payment before, adds one piece and opens the new payment. The default goods cost
    // 99,99, and goods()[0] cost 19,99, which keeps the next customer's sum apart from the one in
    // doubt.
    async bring(item = goods()[1]!) {
      closePayment();
      await till.program.add(item, new Quantity(decimal(1)));
      await till.program.openPayment();
    },
    payCard: () => payWithEchequeFx({ cash: 0, noncash: $requiredSum.getState(), way: 'card', debtSum: 0 }),
    // The default is worked out at each call, from the receipt whose payment is open. A larger sum
    // is money that needs change.
    payCash: (cash = $requiredSum.getState() as number) => payWithEchequeFx({ cash, noncash: 0, debtSum: 0 }),
    stage: () => $stage.getState().kind,
    // Where there is a fiscal module, its own register counts; elsewhere the receipts in the books
    // do.
    countReceipts: () => outside.module?.registered().length ?? outside.books.receipts.length,
    // Returns count as negative: a sale of 9_999 and its return give 0. This is compared with
    // terminal.charged(). It sees the last nine deals, so a test with more would need a larger
    // number.
    async paidByCard() {
      const deals = await till.program.journal.recentDeals(9);
      return deals.reduce(
        (sum, { direction, body: { document } }) => sum + (direction === 'return' ? -1 : 1) * (document.noCash ?? 0),
        0,
      );
    },
  };
  await till.start();
  return till;
}
type Till = Awaited<ReturnType<typeof openTill>>;

// The timer and the clock are replaced for the whole process, so they must be put back before the
// next test opens its own till.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** The terminal falls silent once it has charged the card. */
const goAwayThen = (till: Till) => {
  // Takes effect when an answer is lost, so isLosing must be set as well. The terminal then stays
  // out until a test or a waiting question plugs it in.
  till.cable.onEnd = () => {
    till.cable.isOut = true;
  };
};

/** The next customer is served while the terminal is away, and it comes back then. */
async function serveNext(till: Till) {
  // Cash for 19,99 must go through while the terminal is still out. The cable is plugged in after
  // that check, so the sale can't owe its success to the terminal's return.
  await till.bring(goods()[0]);
  await till.payCash();
  expect(till.stage()).toBe('thanks');
  till.cable.isOut = false;
}

const ASKED = 'Списались ли с карты 99,99?';
const takesBack = (maker: Maker) => maker === 'sberbank';

/**
 * What may happen to a card payment whose answer is lost, and which windows the cashier gets to see. One maker takes back
 * what it can't confirm: then the card pays once more.
 */
const CARD_MISHAPS: readonly (readonly [
  name: string,
  play: (till: Till) => Promise<unknown>,
  windows: (maker: Maker) => readonly string[],
])[] = [
  ['the terminal is back at once', (till) => till.payCard(), () => []],
  [
    'the terminal is away for a minute, and the next customer pays',
    async (till) => {
      // The shared test has already raised isLosing, so this payment charges the card and then
      // cuts the line. No answer is queued: the question gets undefined, neither yes nor no.
      goAwayThen(till);
      await till.payCard();
      await serveNext(till);
    },
    (maker) => (takesBack(maker) ? [ASKED, 'Отложенный чек на 99,99 не оплачен'] : [ASKED]),
  ],
  [
    'the cashier says no, and wants to take cash',
    async (till) => {
      goAwayThen(till);
      till.answers.push(false);
      await till.payCard();
      // The terminal can be asked again before cash is taken, although the cashier has said no.
      // Whatever the program makes of it, the journal and the terminal must agree in the end.
      till.cable.isOut = false;
      await till.payCash();
    },
    () => [ASKED],
  ],
  [
    'the cashier says no, and has the card pay again',
    async (till) => {
      goAwayThen(till);
      till.answers.push(false);
      await till.payCard();
      // Nothing is paid here. The stage is still the choice of payment, so the shared test has the
      // card pay.
      till.cable.isOut = false;
    },
    () => [ASKED],
  ],
  [
    'the terminal is back only when the cashier is asked once more',
    async (till) => {
      goAwayThen(till);
      // The second question plugs the terminal in by its WAIT, so the terminal's word has to
      // withdraw it.
      till.answers.push(false, WAIT);
      await till.payCard();
    },
    () => [ASKED, 'Списались ли всё-таки с карты 99,99?'],
  ],
  [
    'the cashier says no, and puts the receipt aside',
    async (till) => {
      goAwayThen(till);
      till.answers.push(false);
      await till.payCard();
      // The receipt is put aside by hand before the next customer comes, so its payment is settled
      // without its being on the screen.
      await till.program.letWait();
      await serveNext(till);
    },
    () => [ASKED],
  ],
  [
    'the power is cut',
    async (till) => {
      // A new life begins in the instant after the charge, so the old program ends without having
      // learned of it.
      till.cable.onEnd = () => void till.outside.begin();
      await till.payCard();
      await till.start();
      // After the restart the receipt is either still on the screen, and the shared test pays it,
      // or already sold, and then the sum of the last payment shows it.
      if (till.program.shop.receipt().positions.length > 0) return till.program.openPayment();
      // The line beside the next receipt tells it.
      expect($lastPaid.getState()?.ways?.noCash).toBe(9_999);
    },
    () => [],
  ],
];

// Each maker plays each mishap. A payment of the same sum goes through first, so the terminal's
// last slip before the mishap also reads 99,99 and can't be told apart by the sum alone.
test.each(MAKERS.flatMap((maker) => CARD_MISHAPS.map(([name, ...mishap]) => ({ maker, name, mishap }))))(
  '$maker loses the answer of a card payment, and $name',
  async ({ maker, mishap: [play, windows] }) => {
    const till = await openTill(maker);
    await till.bring();
    await till.payCard();
    await till.bring();
    till.cable.isLosing = true;
    await play(till);
    // Some plays end with the payment still open. Paying by card now must not charge twice for
    // what the card has already paid, which the sums below would show.
    if (till.stage() === 'choosing') await till.payCard();
    // What waited is sold by itself, or the cashier has heard that it isn't paid.
    await vi.waitFor(
      async () => expect([await till.paidByCard(), till.windows]).toEqual([till.terminal.charged(), windows(maker)]),
      { timeout: 5000 },
    );
    // The windows of the mishap have been compared. From here on a window would come from closing
    // the shift, and there must be none.
    till.windows.length = 0;
    await till.program.closeShift();
    await vi.waitFor(async () => expect([till.windows, await till.program.journal.notices()]).toEqual([[], []]));
  },
);

/** The next receipt gives back what a card has paid for the last one. */
async function beginReturn(till: Till) {
  // Leaves an open return of the goods at 99,99, tied to the latest sale by its id. It needs a
  // finished sale in the journal.
  closePayment();
  const { shop, journal, openPayment } = till.program;
  await shop.reset(false);
  await shop.addPosition(goods()[1]!, new Quantity(decimal(1)));
  const [sale] = await journal.recentSales(1);
  await shop.host.setState(withFields(shop.receipt() as OfflineReceipt, { returnedSaleId: sale!.id }));
  await openPayment();
}

test.each(MAKERS)(
  '%s loses the answer of a return, and the cashier is asked only where nobody else can tell',
  async (maker) => {
    const till = await openTill(maker);
    await till.bring();
    await till.payCard();
    await beginReturn(till);
    till.cable.isLosing = true;
    // Meant for the one maker whose terminal can't tell. For the others no question comes and the
    // answer stays in the queue unused.
    till.answers.push(true);
    await till.payCard();
    // The sale charged 9_999 and the return gave it back, so both the terminal and the journal
    // stand at 0, with no second return.
    expect([till.stage(), till.terminal.charged(), await till.paidByCard()]).toEqual(['thanks', 0, 0]);
    expect(till.windows).toEqual(takesBack(maker) ? ['Вернулись ли на карту 99,99?'] : []);
  },
);

const BUYER = createId('native', '00000000-0000-4000-8000-000000000001', 'Counterparty');

/** What else a card pays: the next customer is served while the terminal is away. */
const WAITING: Readonly<Record<string, (till: Till) => Promise<unknown>>> = {
  // 30,00 in cash and 69,99 by card make up the 99,99, so the terminal knows a smaller sum than
  // the receipt's total.
  async 'the rest beside cash'(till) {
    await till.bring();
    await payWithEchequeFx({ cash: 3000, noncash: 6999, way: 'card', debtSum: 0 });
  },
  'a debt': (till) =>
    expect(till.program.debtRepaymentManager.repayDebt(6999, '', BUYER, 0, 6999)).rejects.toThrow('касса спишет долг'),
  async 'money back'(till) {
    await beginReturn(till);
    await till.payCard();
  },
};

test.each(
  (['unitodi', 'kaspi'] as const).flatMap((maker) =>
    Object.entries(WAITING).map(([what, pay]) => ({ maker, what, pay })),
  ),
)('$maker falls silent over $what, and the cashier is asked once', async ({ maker, pay }) => {
  const till = await openTill(maker);
  await till.bring();
  await till.payCard();
  closePayment();
  till.cable.isLosing = true;
  goAwayThen(till);
  await pay(till);
  await serveNext(till);
  // Three deals: the first card sale, the one that waited, and the next customer's cash. The
  // waiting one gets in by itself once the terminal is back.
  await vi.waitFor(async () => expect(await till.program.journal.recentDeals(9)).toHaveLength(3), { timeout: 5000 });
  // For the debt both sides come to 9_999 + 6_999 = 16_998, and for money back to 9_999 - 9_999 =
  // 0.
  expect([await till.paidByCard(), till.windows.length]).toEqual([till.terminal.charged(), 1]);
  await till.program.closeShift();
  // The count is still 1, so closing the shift has opened no further window.
  expect([till.windows.length, await till.program.journal.notices()]).toEqual([1, []]);
});

test.each(['unitodi', 'kaspi'] as const)(
  '%s falls silent over what a card gets back beside cash, and the cashier hears of the cash once it speaks',
  async (maker) => {
    const till = await openTill(maker);
    const payBoth = () => payWithEchequeFx({ cash: 3000, noncash: 6999, way: 'card', debtSum: 0 });
    await till.bring();
    await payBoth();
    await beginReturn(till);
    till.cable.isLosing = true;
    goAwayThen(till);
    // The question about the silent terminal is left without an answer, and the later window about
    // the cash is confirmed.
    till.answers.push(undefined, true);
    await payBoth();
    await serveNext(till);
    closePayment();
    await vi.waitFor(async () => expect(await till.program.journal.recentDeals(9)).toHaveLength(3), { timeout: 5000 });
    await vi.waitFor(() => expect(till.details.at(-1)).toMatch(/наличными 30,00/));
    // The card's part of 6_999 was charged and given back, so both sums are 0. The 30,00 in cash
    // is the cashier's to hand out, which the second window tells him.
    expect([await till.paidByCard(), till.terminal.charged(), till.windows.length]).toEqual([0, 0, 2]);
    await till.program.closeShift();
    expect([till.windows.length, await till.program.journal.notices()]).toEqual([2, []]);
  },
);

/** What else may happen to a receipt, and which windows the cashier gets to see. */
const MISHAPS: readonly (readonly [
  name: string,
  play: (till: Till) => Promise<unknown>,
  windows: readonly (string | RegExp)[],
  country?: 'uz',
])[] = [
  [
    'the fiscal register prints it, and is silent for a minute',
    async (till) => {
      // The question itself brings the register back, and the register's answer then withdraws it.
      till.answers.push(WAIT);
      till.print(async (print) => {
        await print();
        // The paper is out before the register falls silent. Printing once more would make a
        // second receipt for one sale, and the count at the end of the shared test would differ.
        till.cable.isRegisterOut = true;
        throw DeviceNotFound;
      });
      await till.payCash();
    },
    ['Вышел ли чек на 99,99?'],
  ],
  [
    'there is no paper',
    async (till) => {
      till.print(() => Promise.reject(OutOfPaperException));
      await till.payCash();
      await till.payCash();
    },
    [],
  ],
  [
    'the power is cut while it is printed',
    async (till) => {
      // For the window after the restart, since the first program ends before it can ask.
      till.answers.push(true);
      till.print(async (print) => {
        // Printed first and cut then: the new program has to find a finished receipt for which the
        // old one got no answer.
        await print();
        return till.outside.begin().live();
      });
      await till.payCash(20_000);
      await till.start();
    },
    [/^Продажа на 99,99 от .* завершена$/],
  ],
  [
    'its QR code is paid, and the bank is silent',
    async (till) => {
      // With both calls failing, the code can be neither cancelled nor confirmed, while the
      // customer has been seen to pay it.
      vi.spyOn(qrClient, 'cancelQr').mockRejectedValue(new Error('нет связи'));
      const status = vi.spyOn(qrClient, 'requestQrStatus').mockRejectedValue(new Error('нет связи'));
      const { qr, sum } = $order.getState()!;
      await qr!.keepCode({ operationId: 'u', amount: sum, qrData: { paymentId: 't', acquiringType: 'SBP', data: '' } });
      await qr!.seePaid('u');
      await serveNext(till);
      // The bank speaks after the next customer has gone. followCodes must then sell the receipt
      // that waited, which makes two sales with the cash one.
      status.mockResolvedValue({ status: 'SUCCESS', externalOperationId: 'e' });
      await till.program.followCodes();
      expect(await till.program.journal.recentSales(9)).toHaveLength(2);
    },
    [],
  ],
  [
    'one of its codes may not be sold',
    async (till) => {
      const { add, openPayment, shop } = till.program;
      await add(goods()[4]!, new Marks([Mark.from(REFUSED_CODE)]));
      await openPayment();
      const stage = $stage.getState();
      // The advice isn't a window, but it goes through read to be held to the same word limit. If
      // the payment opened without advice, the stage's name is recorded and the expected pattern
      // fails.
      till.read((stage.kind === 'choosing' && stage.advice) || stage.kind);
      // Position 0 is what bring has added, and 1 is the refused one. With it gone the rest of the
      // receipt can be paid.
      await shop.deletePosition(1);
      await openPayment();
      await till.payCash();
    },
    [/код уже продан\. Уберите товар из чека\.$/],
  ],
  [
    'the network is gone until the shift has ended',
    async (till) => {
      till.cable.isNetworkOut = true;
      await till.payCard();
    },
    [],
  ],
  [
    'the shift is of yesterday',
    async (till) => {
      till.answers.push(true);
      till.outside.passNight();
      await till.payCard();
    },
    ['Смена открыта больше суток'],
  ],
  [
    'the module of Uzbekistan is late',
    async (till) => {
      till.answers.push(WAIT);
      till.print(async (print) => {
        // The module prints only after the question is on the screen, so its late answer has to
        // withdraw a window that is already open.
        await vi.waitFor(() => expect(till.windows).toHaveLength(1));
        return print();
      });
      await till.payCash();
    },
    ['Вышел ли чек на 99,99?'],
    'uz',
  ],
  [
    'the module of Uzbekistan never answers',
    async (till) => {
      till.answers.push(true);
      till.print(async (print) => {
        await print();
        // The receipt is out but the call stays pending for good, so the sale has to be finished
        // on the cashier's yes.
        return new Promise(() => {});
      });
      await till.payCash();
    },
    ['Вышел ли чек на 99,99?'],
    'uz',
  ],
];

test.each(MISHAPS.map(([name, ...mishap]) => ({ name, mishap })))(
  'a receipt is paid, and $name',
  async ({ mishap: [play, windows, country] }) => {
    // Settings are shared by the whole process. They are put back when the test ends, also when it
    // fails, so that the country doesn't leak into the next one.
    const before = Settings.get.settingsObject;
    if (country) applySettings({ ...before, country, tokenEPOS: TOKEN });
    onTestFinished(() => applySettings(before));
    const till = await openTill('unitodi');
    await till.bring();
    await play(till);
    await till.program.closeShift();
    // A plain title serves as a pattern here as well: it has to be found in the recorded title,
    // not to equal it. The number and order of windows must agree exactly.
    expect(till.windows).toEqual(windows.map((title) => expect.stringMatching(title)));
    // As many receipts at the register as sales in the journal: none is printed twice, and none is
    // sold without a receipt.
    expect([await till.countReceipts(), await till.program.journal.notices()]).toEqual([
      (await till.program.journal.recentSales(9)).length,
      [],
    ]);
  },
);

/** What a terminal has done beside a payment that never came to it. */
const NOT_TAKEN: Readonly<Record<string, (driver: UnitodiDriver, till: Till) => Promise<unknown>>> = {
  'shows an older slip of this sum': async () => {},
  async 'has given this sum back in its own menu'(driver, till) {
    // Takes the slip of the latest card sale out of the journal. The driver then returns that
    // payment directly at the device, past the till's cable, so the program isn't told.
    const [{ payments }] = (await till.program.journal.recentCardSales(1)) as [Sale];
    const { referenceNumber } = (payments[0]!.state as { slip: TerminalSlip }).slip;
    await driver.returnPayment({ amount: 99.99, referenceNumber, isSameShift: false });
  },
  async 'has taken this sum for another account'(driver, till) {
    const { receiptData: slip = '' } = await driver.payment({ amount: 99.99 });
    // The slip gets into the journal under another id, so the program can know it as somebody
    // else's though its sum is the same 99,99.
    await till.program.journal.commit(...knowSlip({ id: 'other', at: Date.now(), slip }));
    till.isShared = true;
  },
};

test.each(Object.keys(NOT_TAKEN))('nothing is given away where the terminal %s', async (name) => {
  const terminal = await TERMINALS.unitodi();
  const till = await openTill('unitodi', terminal);
  await till.bring();
  await till.payCard();
  await till.bring();
  // Pulled before the payment: the request doesn't reach the terminal and no card is charged. The
  // program can't tell this from a lost answer.
  till.cable.isOut = true;
  await till.payCard();
  await NOT_TAKEN[name]!(new UnitodiDriver(terminal.device.connection, fetch), till);
  await serveNext(till);
  // A terminal that answers and can't tell will never know more: the cashier is asked at once.
  const again = 'Списались ли всё-таки с карты 99,99?';
  await vi.waitFor(() => expect(till.windows).toEqual([ASKED, again]));
  till.windows.splice(0);
  // Just the first sale counts as paid by card. The second receipt waits, because neither the
  // terminal nor the cashier has confirmed it.
  expect([await till.paidByCard(), till.program.waiting().length]).toEqual([9_999, 1]);
  await till.program.closeShift();
  // The terminal's totals tell, unless they hold another account's payments.
  const asked = till.isShared ? ['Есть ли в терминале лишняя оплата 99,99?'] : [];
  expect([till.windows, await till.paidByCard()]).toEqual([asked, 9_999]);
  expect(till.program.shiftManager.isOpen()).toBe(false);
});

test('what a terminal has taken for a receipt that waits stands in its totals, where later slips have covered its own', async () => {
  const terminal = await TERMINALS.unitodi();
  const till = await openTill('unitodi', terminal);
  await till.bring();
  till.cable.isLosing = true;
  goAwayThen(till);
  await till.payCard();
  const driver = new UnitodiDriver(terminal.device.connection, fetch);
  // A payment of 5 and its return leave the totals unchanged but put newer slips over the one in
  // doubt. They go straight to the device, since the till's line is cut.
  const { referenceNumber } = await driver.payment({ amount: 5 });
  await driver.returnPayment({ amount: 5, referenceNumber, isSameShift: false });
  await serveNext(till);
  // The terminal is back, but its last slip is no longer the one sought. The totals still hold the
  // 9_999, and that sells the receipt without another question.
  await till.program.closeShift();
  expect([till.windows, await till.paidByCard(), till.program.shiftManager.isOpen()]).toEqual([[ASKED], 9_999, false]);
});

test('what a shift has taken whose comparison the cashier gave up is not the payment that is in doubt the next day', async () => {
  const till = await openTill('unitodi');
  const close = async () => {
    closePayment();
    await till.program.closeShift();
  };
  await till.bring();
  await till.payCard();
  // The shift is closed with the terminal out, so its 99,99 isn't compared with the terminal's
  // totals.
  till.cable.isOut = true;
  await close();
  const { store, dismissReconciliation } = till.program.shiftManager;
  await vi.waitFor(() => expect(store.state.isReconciliationMissing).toBe(true), { timeout: 5000 });
  // Giving up the comparison leaves the 9_999 of the first shift behind at the terminal. The next
  // payment in doubt is of the same sum on purpose, so the two could be mixed up.
  await dismissReconciliation();
  till.cable.isOut = false;
  await till.bring(goods()[0]);
  await till.payCard();
  await till.bring();
  // This payment doesn't reach the terminal, so it must not be recorded as paid when the second
  // shift is compared.
  till.cable.isOut = true;
  await till.payCard();
  till.cable.isOut = false;
  await close();
  await till.bring(goods()[0]);
  await till.payCash();
  closePayment();
  // A sale made by mistake could come late from work in the background, so real time is given to
  // it before the sums are read.
  await new Promise((resolve) => sleep(resolve, 500));
  // The first day's 9_999 and the second day's 1_999 make 11_998. With the doubted payment sold by
  // mistake, the journal would show 21_997.
  expect([await till.paidByCard(), till.terminal.charged()]).toEqual([9_999 + 1_999, 9_999 + 1_999]);
});

test.each([true, false])(
  'goods that a card has paid in the evening are paid once by whoever comes back for them (it is he: %s)',
  async (isHis) => {
    const till = await openTill('unitodi');
    await till.bring();
    await till.payCard();
    await till.bring();
    till.cable.isLosing = true;
    goAwayThen(till);
    await till.payCard();
    closePayment();
    await till.program.closeShift();
    till.cable.isOut = false;
    // Drops the question of the evening, so the comparison below holds just what the customer's
    // return has brought up.
    till.windows.length = 0;
    till.answers.push(isHis);
    await till.bring();
    await till.payCard();
    // Two payments came before, one clean and one with its answer lost. If he is the one who paid,
    // no charge is added and the sum is 19_998; somebody else is charged anew, which makes 29_997.
    expect([till.stage(), till.terminal.charged()]).toEqual(['thanks', (isHis ? 2 : 3) * 9_999]);
    closePayment();
    await vi.waitFor(() => expect(till.program.waiting()).toEqual([]), { timeout: 5000 });
    expect([await till.paidByCard(), till.windows]).toEqual([
      till.terminal.charged(),
      ['Карта оплатила 99,99. Платил этот покупатель?'],
    ]);
  },
);

test('a slip that has sold one receipt stands beside no question about another one of the same sum', async () => {
  const till = await openTill('unitodi');
  await till.bring();
  till.cable.isLosing = true;
  goAwayThen(till);
  await till.payCard();
  await till.bring();
  await till.payCard();
  // The first card was charged and its answer lost, while the second payment met a dead line. Both
  // receipts wait for 99,99, and there is one slip for the two of them.
  expect(till.program.waiting().length).toBe(2);
  closePayment();
  till.details.length = till.windows.length = 0;
  // To look into the customer's phone takes longer than the register's next look at the terminal.
  till.answers.push(new Promise((resolve) => sleep(() => resolve(true), 1500)), false);
  till.cable.isOut = false;
  await vi.waitFor(() => expect(till.windows.length).toBe(2), { timeout: 10_000 });
  // The slip stands beside the first question. By the second it has sold the first receipt, so it
  // must no longer be offered as proof.
  expect(till.details.map((text) => text?.includes('ОДОБРЕНО'))).toEqual([true, false]);
  // The yes has sold one receipt, and the no leaves the other waiting.
  await vi.waitFor(() => expect(till.program.waiting().length).toBe(1));
});

/** The line breaks while the terminal waits for the card. */
async function blinkOver(open: number) {
  const terminal = await TERMINALS.unitodi();
  const till = await openTill('unitodi', terminal);
  await till.bring();
  await till.payCard();
  await till.bring();
  // The first payment is over, so the blink hits the second one: its request reaches the terminal,
  // which now waits for a card.
  till.cable.isBlinking = true;
  terminal.device.control({ wait: 60_000, open });
  const asked = (operation: string) =>
    terminal.device.requests.filter((request) => request.operation === operation).length;
  const findCard = () => terminal.device.control({ wait: 0 });
  return { till, asked, findCard, charged: terminal.charged };
}

test('a busy terminal still waits for the card: nobody is asked whether that has paid', async () => {
  const { till, asked, findCard, charged } = await blinkOver(0);
  // Not awaited, because it can't end before findCard is called further down.
  const paid = till.payCard();
  // As often as the terminal is asked in a row.
  await vi.waitFor(() => expect(asked('print')).toBeGreaterThan(5), { timeout: 10_000 });
  findCard();
  await paid;
  // Two payments and two charges: the program has kept asking until the first request was done,
  // and hasn't sent a further sale.
  expect([till.stage(), till.windows, charged()]).toEqual(['thanks', [], 2 * 9_999]);
});

test('a card pays once though the terminal shows its last slip while it waits for that card', async () => {
  const { till, asked, findCard, charged } = await blinkOver(1);
  // So it is: the customer still looks for his card.
  till.answers.push(false);
  await till.payCard();
  const again = till.payCard();
  // The third request is the repeated payment, after the ordinary one and the one whose line
  // broke. The card is found once the repeat has got to the terminal.
  await vi.waitFor(() => expect(asked('sale')).toBe(3));
  findCard();
  await again;
  // The repeat is turned away while the terminal is busy, and the earlier request then takes the
  // card.
  expect($stage.getState()).toMatchObject({ advice: expect.stringContaining('Терминал занят') });
  await vi.waitFor(() => expect(charged()).toBe(2 * 9_999));
  // This attempt must find the charge that has already been made: the receipt is sold and the sum
  // stays at 19_998.
  await till.payCard();
  expect([till.stage(), till.windows.length, charged()]).toEqual(['thanks', 1, 2 * 9_999]);
});

test('the cashier reads whose payment of the same sum the screen of a silent terminal may still show', async () => {
  const till = await openTill('unitodi', await TERMINALS.unitodi());
  await till.bring();
  await till.payCard();
  await till.bring();
  till.cable.isOut = true;
  till.answers.push(false);
  await till.payCard();
  // The pattern covers the whole text, so the time of the earlier payment is all that stands below
  // the question.
  expect(till.details).toEqual([expect.stringMatching(/^Такая же сумма в \d\d:\d\d — это прошлая оплата\.$/)]);
});

describe.each(['unitodi', 'kaspi'] as const)(
  'after a power cut %s still waits for a card, and the next one',
  (maker) => {
    // Leaves a payment of 99,99 hanging at the terminal, with the program restarted and the
    // receipt among the waiting ones. The returned charged() counts from that moment, without the
    // payments before it.
    async function cutPower(isFirst = false, isDeniedBefore = false) {
      const terminal = await TERMINALS[maker]();
      const till = await openTill(maker, terminal);
      await till.bring(goods()[0]);
      // Cash here means that the card payment to come is the first the terminal has ever had, with
      // no earlier slip to compare with.
      await (isFirst ? till.payCash() : till.payCard());
      // Puts an earlier customer in the journal whose card was to pay the same sum and, by the
      // cashier's word, didn't. His window is dropped, as the tests look at later ones.
      if (isDeniedBefore) {
        await till.bring();
        terminal.device.control({ cut: 1 });
        till.answers.push(false);
        await till.payCard();
        await till.program.shop.reset(true);
        till.windows.length = 0;
      }
      const findCard = () => terminal.device.control({ wait: 0 });
      // A terminal that still waits can't be stopped.
      onTestFinished(() => {
        findCard();
        // The terminal needs a moment to finish with the card it has found before it is stopped.
        return new Promise((resolve) => sleep(resolve, 100));
      });
      terminal.device.control({ wait: 60_000 });
      await till.bring();
      till.cable.isBlinking = maker === 'unitodi';
      const cut = till.payCard();
      // The request has to reach the terminal before the power goes, or there would be nothing
      // waiting for a card.
      await new Promise((resolve) => sleep(resolve, 200));
      till.outside.begin();
      // The old program's payment ends before the new one starts, so the two don't work on the
      // till together.
      await cut;
      await till.start();
      expect([till.program.waiting().length, till.program.shop.receipt().positions.length]).toEqual([1, 0]);
      const before = terminal.charged();
      return { till, findCard, charged: () => terminal.charged() - before };
    }

    test('pays cash at once', async () => {
      const { till, findCard, charged } = await cutPower();
      await till.bring(goods()[0]);
      await till.payCash();
      // The sale is done while the terminal still waits: cash doesn't depend on it, and nothing
      // has been charged yet.
      expect([till.stage(), charged()]).toEqual(['thanks', 0]);
      findCard();
      closePayment();
      // The card is found later, and its receipt is sold without a question, as no other customer
      // could have been the payer.
      await vi.waitFor(() => expect(till.program.waiting()).toEqual([]), { timeout: 10_000 });
      expect([till.windows, charged()]).toEqual([[], 9_999]);
    });

    test.each([
      ['the same goods', () => goods()[1], false, true],
      ['the same goods, by the first card of all,', () => goods()[1], true, true],
      ['other goods for the same sum', () => product({ price: 99.99 }), false, true],
      ['the same goods, also where the one before has found his card,', () => goods()[1], false, false],
    ] as const)('pays once for %s, and nobody for another', async (_, item, isFirst, isHis) => {
      const { till, findCard, charged } = await cutPower(isFirst);
      till.answers.push(isHis);
      await till.bring(item());
      // The new payment begins while the terminal still waits on behalf of the earlier receipt, so
      // the card found next belongs to that older request.
      const paid = till.payCard();
      await new Promise((resolve) => sleep(resolve, 200));
      findCard();
      await paid;
      // If the card is his, the old request has paid for him and one charge of 9_999 is enough. If
      // not, the charge sells the waiting receipt and he pays his own, which makes 19_998.
      expect([till.stage(), charged()]).toEqual(['thanks', isHis ? 9_999 : 2 * 9_999]);
      closePayment();
      // When he has taken the charge over, the earlier receipt stays unpaid and no longer counts
      // as being at the terminal.
      const waiting = isHis ? [{ atTerminal: undefined }] : [];
      await vi.waitFor(() => expect(till.program.waiting()).toMatchObject(waiting), { timeout: 10_000 });
      expect(till.windows).toEqual(['Карта оплатила 99,99. Платил этот покупатель?']);
    });

    test.each([false, WAIT] as const)(
      'asks the one before, who comes back with cash, whether his card has paid after all: %s',
      async (answer) => {
        const { till, findCard, charged } = await cutPower();
        // The waiting receipt comes back to the screen, so the one who wants to pay cash is the
        // one whose card may still be charged.
        await till.program.goOnWith(till.program.waiting()[0]!);
        await till.program.openPayment();
        till.answers.push(answer);
        const paid = till.payCash();
        await vi.waitFor(() => expect(till.windows).toEqual(['Списались ли всё-таки с карты 99,99?']));
        expect(till.texts).toEqual([expect.stringContaining('«Отмена»')]);
        if (answer === WAIT) {
          // The card is found while the question stands. The cash is then refused with advice, and
          // payCard finishes the sale on the charge already made.
          findCard();
          await paid;
          expect($stage.getState()).toMatchObject({ advice: expect.stringContaining('Наличные не берите') });
          await till.payCard();
        }
        await paid;
        // One way of paying for each answer: the card's 9_999 and no cash, or cash and no charge.
        expect([till.stage(), charged(), till.windows.length]).toEqual(['thanks', answer === WAIT ? 9_999 : 0, 1]);
      },
    );

    test.each([true, false])(
      'is asked whose card was held to it before his payment has begun, and charged once (his own: %s)',
      async (isHis) => {
        const { till, findCard, charged } = await cutPower();
        await till.bring(product({ price: 99.99 }));
        // The program has time to look at the terminal both before and after the card is found,
        // yet no payment has been started by this customer.
        await new Promise((resolve) => sleep(resolve, 1500));
        findCard();
        await new Promise((resolve) => sleep(resolve, 1500));
        till.answers.push(isHis);
        await till.payCard();
        expect([till.stage(), charged()]).toEqual(['thanks', isHis ? 9_999 : 2 * 9_999]);
        closePayment();
        // If the card was his, the earlier receipt is left without its payment and waits on.
        // Otherwise the charge sells it, and none waits.
        await vi.waitFor(() => expect(till.program.waiting().length).toBe(isHis ? 1 : 0), { timeout: 10_000 });
        expect(till.windows[0]).toBe('Карта оплатила 99,99. Платил этот покупатель?');
        expect(await till.program.journal.notices()).toEqual([]);
      },
    );

    test.each([true, false])('is asked whose card has paid another sum (his own: %s)', async (isHis) => {
      // The slip is offered to no earlier customer whose card was to pay as much.
      const { till, findCard, charged } = await cutPower(false, maker === 'unitodi');
      await till.bring(goods()[0]);
      // The second answer is for the window about the money that is to go back. It comes up when
      // the card was his own; otherwise this answer stays unused.
      till.answers.push(isHis, isHis);
      const paid = till.payCard();
      await new Promise((resolve) => sleep(resolve, 200));
      findCard();
      await paid;
      // A charge of 99,99 can't pay a receipt of 19,99, so the payment stops with advice to return
      // the sum first. The second attempt charges the 1_999.
      if (isHis) {
        expect($stage.getState()).toMatchObject({ advice: expect.stringContaining('Сначала верните 99,99') });
        expect(charged()).toBe(9_999);
        await till.payCard();
      }
      // Both ways end at 11_998 at the terminal; the difference is in who is owed the 99,99.
      expect([till.stage(), charged()]).toEqual(['thanks', 9_999 + 1_999]);
      closePayment();
      // Keeps those notices of doubt that carry a slip or are marked as recorded, so that others
      // don't disturb the comparison.
      const told = async () =>
        (await till.program.journal.notices()).filter((one) => one.kind === 'doubted' && (one.slip || one.isRecorded));
      await vi.waitFor(async () => expect(await told()).toMatchObject(isHis ? [{ isRecorded: true }] : []));
      await vi.waitFor(() => expect(till.program.waiting().length).toBe(isHis ? 1 : 0), { timeout: 10_000 });
      const whose = 'Карта оплатила 99,99. Платил этот покупатель?';
      expect(till.windows).toEqual(isHis ? [whose, 'С карты всё-таки списались 99,99', 'Как вернули 99,99?'] : [whose]);
    });
  },
);
