/*
 * Plays a driver in which put_ calls leave arguments in shared state, a command acts on them, and
 * get_ calls write the outcome into the caller's cells. Commands go through one wrapper that
 * demands an enabled device and turns failures into a result code and text. The port has to be set
 * before enabling, and a receipt goes through OpenCheck, Registration, Payment and CloseCheck.
 * Sums of the receipt are kept in the closure, while its lines, the shift and the drawer are in
 * the register's memory.
 */
import { format } from 'date-fns';
import { playLibrary, writeNumber, writeText } from './library.ts';
import { type PlayedRegister, type Reason, Refusal, signOf } from './register.ts';

const CODES: Record<Reason, number> = {
  connection: -1,
  paper: -3807,
  'shift closed': -3828,
  'shift open': -3837,
  unfinished: -16,
  unknown: -3910,
};
const FIELDS: Record<number, string> = { 1037: '0000000010000001', 1041: '9999078900000001', 1062: '33', 1209: '4' };

/** ATOL's library before `libfptr10`: what was put in stays until a command takes it. */
export function playAtol(register: PlayedRegister) {
  const settings: Record<string, string> = {};
  // Arguments and answers share these names: reading register 10 or 52 overwrites the `summ` that
  // put_Summ left, so a sum for Payment or CashIncome has to be put in after such a reading.
  const values: Record<string, number | string> = {};
  let result = { code: 0, text: 'Ошибок нет' };
  let moment = new Date(2026, 2, 5, 10, 0, 0);
  let isEnabled = false;
  let receipt = { total: 0, cash: 0 };

  // Nothing thrown may cross into the native caller, so it becomes -1 here with the details in
  // `result`. An error that is no Refusal counts as unknown: GetRegister with a number that has no
  // entry ends as -3910.
  const attempt = (work: () => void) => {
    try {
      if (!isEnabled) throw new Refusal('connection', 'Нет связи');
      work();
      result = { code: 0, text: 'Ошибок нет' };
      return 0;
    } catch (failure) {
      const reason = failure instanceof Refusal ? failure.reason : 'unknown';
      result = { code: CODES[reason], text: String((failure as Error).message) };
      return -1;
    }
  };
  const command = (work: () => void) => () => attempt(work);
  const put = (name: string) => (_: unknown, value: number | string) => {
    values[name] = value;
    return 0;
  };
  // Takes a function, so that the value is worked out at the call and not when the table is built.
  // The type has to match the caller's cell.
  const read =
    (value: () => number, type: 'int' | 'double' = 'int') =>
    (_: unknown, cell: unknown) => {
      writeNumber(cell, type, value());
      return 0;
    };
  const readThree =
    (parts: string) =>
    (_: unknown, ...cells: unknown[]) => {
      // One cell for each part of the pattern: 'd M yyyy' writes 5, 3 and 2026 for the starting
      // moment.
      for (const [index, part] of format(moment, parts).split(' ').entries())
        writeNumber(cells[index], 'int', Number(part));
      return 0;
    };
  const readText = (text: () => string) => (_: unknown, buffer: unknown, capacity: number) =>
    writeText(buffer, capacity, text());
  const inSales = (work: () => void) =>
    command(() => {
      if (values.mode !== 1) throw new Refusal('unknown', 'Неверный режим');
      work();
    });

  const registers: Record<number, () => void> = {
    10: () => Object.assign(values, { summ: register.memory.cash }),
    44: () => Object.assign(values, { count: 0 }),
    51: () => Object.assign(values, { document: register.memory.documentNumber }),
    52() {
      const { lastReceipt } = register.memory;
      Object.assign(values, {
        document: lastReceipt?.document ?? 0,
        check: lastReceipt?.number ?? 0,
        summ: lastReceipt?.total ?? 0,
      });
      // With no receipt yet the numbers above are zero and the clock stays where it was.
      if (lastReceipt) moment = new Date(lastReceipt.at);
    },
  };

  return playLibrary({
    CreateFptrInterface: () => 7n,
    get_ResultCode: read(() => result.code),
    get_ResultDescription: readText(() => result.text),
    get_BadParamDescription: readText(() => result.text),
    get_Version: readText(() => '8.16.0'),
    put_DeviceSingleSettingAsString(_: unknown, name: string, value: string) {
      settings[name] = value;
      return 0;
    },
    ApplySingleSettings: () => 0,
    put_DeviceEnabled(_: unknown, value: number) {
      // COM8 plays a port with no device: enabling it fails as a connection refusal. Switching off
      // leaves the last result as it was.
      isEnabled = value === 1 && settings.Port !== 'COM8';
      return value === 1 ? attempt(() => {}) : 0;
    },
    GetStatus: command(() => {}),
    get_SerialNumber: readText(() => '00106700000001'),
    get_DeviceDescription: readText(
      () => 'АТОЛ FPrint-22ПТК, прежнего поколения, с длинным названием, которому мало места',
    ),
    get_Fiscal: read(() => 1),
    get_SessionOpened: read(() => Number(register.memory.isShiftOpen)),
    get_SessionExceedLimit24: read(() => 0),
    get_Session: read(() => register.memory.shiftNumber),
    get_CheckState: read(() => (register.memory.open ? 1 : 0)),
    get_Date: readThree('d M yyyy'),
    get_Time: readThree('H m s'),
    put_RegisterNumber: put('register'),
    GetRegister: command(() => registers[Number(values.register)]!()),
    get_DocNumber: read(() => Number(values.document)),
    get_CheckNumber: read(() => Number(values.check)),
    get_Count: read(() => Number(values.count)),
    get_Summ: read(() => Number(values.summ), 'double'),
    put_FiscalPropertyNumber: put('field'),
    put_FiscalPropertyValue: put('value'),
    get_FiscalPropertyValue: readText(() => String(values.value)),
    ReadFiscalProperty: command(() => {
      // Document 12 gives '2000000012' for field 1077; without a last receipt that field throws,
      // which ends as unknown.
      const { lastReceipt } = register.memory;
      values.value = values.field === 1077 ? signOf(lastReceipt!.document) : FIELDS[Number(values.field)]!;
    }),
    WriteFiscalProperty: command(() => {
      // The cashier is kept for opening and closing shifts and needs no open receipt; other fields
      // become receipt lines and do.
      if (values.field === 1021) values.cashier = values.value!;
      else register.add(`${values.field}: ${values.value}`);
    }),
    put_Mode: put('mode'),
    SetMode: command(() => {}),
    OpenSession: inSales(() => register.openShift(String(values.cashier))),
    put_ReportType: put('report'),
    Report: command(() => {
      if (values.mode === 3 && values.report === 1) register.closeShift(String(values.cashier));
      else register.print(values.report === 2 ? 'X-ОТЧЕТ' : 'СОСТОЯНИЕ РАСЧЕТОВ');
    }),
    put_CheckType: put('type'),
    OpenCheck: inSales(() => {
      // Checked first, since the next step would drop the lines gathered so far. An empty list
      // already means open, undefined means closed.
      if (register.memory.open) throw new Refusal('unknown', 'Чек открыт');
      register.change({ open: [] });
      receipt = { total: 0, cash: 0 };
    }),
    put_Name: put('name'),
    put_Price: put('price'),
    put_Quantity: put('quantity'),
    put_TaxNumber: put('tax'),
    Registration: command(() => {
      register.add(`${values.name} ${values.quantity} x ${values.price}`);
      // Rounded line by line to hundredths: 33.35 x 0.333 is 11.10555 and adds 11.11.
      receipt.total += Math.round(Number(values.price) * Number(values.quantity) * 100) / 100;
    }),
    put_TypeClose: put('way'),
    put_Summ: put('summ'),
    Payment: command(() => {
      // Money paid any other way stays out of the drawer; cash of 500 for a total of 100 moves 100
      // when the receipt is closed.
      if (values.way === 0) receipt.cash += Number(values.summ);
    }),
    CloseCheck: command(() => register.closeReceipt(values.type === 1 || values.type === 7, receipt)),
    CancelCheck: command(() => register.change({ open: undefined })),
    CashIncome: inSales(() => register.moveCash(Number(values.summ))),
    CashOutcome: inSales(() => register.moveCash(-Number(values.summ))),
    put_Caption: put('text'),
    PrintString: command(() => register.print(String(values.text))),
    PrintFooter: command(() => {}),
  });
}
