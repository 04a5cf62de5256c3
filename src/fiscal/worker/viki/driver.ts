import { Decimal } from '#shared/domain/decimal.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { build } from '#shared/run/build.ts';
import { toNumber } from '#shared/utils/numbers.ts';
import { isBitSet, NOT_SUPPORTED_FN } from '#shared/utils/objects.ts';
import {
  DeviceNotFound,
  FRDriverException,
  NativeLibraryError,
  TaxationTypesNotReceivedOnConnectException,
  UnregisteredTaxationTypeException,
} from '../../errors.ts';
import type { ConnectionRecord, ExpenseReceipt, MarkValidationStatus } from '../../operations.ts';
import type {
  Cashier,
  CashRecord,
  DecimalText,
  FiscalParams,
  FiscalReceiptRecord,
  MemoryState,
  PreReceipt,
  ReceiptResult,
} from '../../records.ts';
import type { VikiFactName, VikiFacts, VikiPrinter } from '../../viki/answers.ts';
import { createVikiApi, type VikiDiscoveryApi, type VikiPrinterApi } from '../../viki/client.ts';
import {
  FS_KM_CHECK_RESULT,
  FS_KM_UNKNOWN_RESULT,
  INFO_CHEQUE_NOT_SUPPORTED_MESSAGE,
  isVikiInfoError,
  UNKNOWN_FS_CHECK_RESULTS,
  VIKI_OPERATION_NOT_SUPPORTED_MESSAGE,
} from '../../viki/errors.ts';
import type { FiscalDriver } from '../fiscal-driver.ts';
import type { FRLogger } from '../logger.ts';
import { type InTurn, inTurnAt } from '../one-by-one.ts';
import {
  buildDemoText,
  buildPreReceiptText,
  buildSlipText,
  type PrintMeta,
  resolvePrintShiftNumber,
} from '../plain-texts.ts';
import { completeReference, registerOnce } from '../register-once.ts';
import { mapCashToDrawerOperationBody, mapExpenseReceiptToPurchaseBody } from './bodies.ts';
import {
  formatFiscalDateTime,
  getShiftReceiptsCount,
  mapCloseShiftFRParams,
  mapFRParams,
  mapOpenShiftFRParams,
  parseTaxationTypesFromInfoKkt,
  toText,
} from './fiscal-params.ts';
import { mapFRReceiptToPurchaseBody, mapPurchaseResponseToReceipt } from './receipt.ts';
import { mapMeasure, mapTaxationType } from './tables.ts';
import { enrichKktInfoWithTaxationTypesFallback } from './tcp-proxy.ts';

/** What is read from the printer once, when it is connected. */
export interface KktInfo {
  taxationTypes: FiscalTaxationType[];
  plantNumber: string;
  deviceName: string;
  fnNumber: string;
  fiscal: boolean;
}

export interface CloseShiftState {
  receiptsCount: number | undefined;
  shiftNumber: string | undefined;
}

interface VikiDriverSettings {
  config: ConnectionRecord;
  log: FRLogger;
  requireTaxationTypes?: boolean;
  piritPassword?: string;
}

const KKT_VALUE_KEYS: readonly VikiFactName[] = ['reg_number', 'fs_number', 'info_kkt'];
const SHIFT_FACTS: readonly VikiFactName[] = [
  'date_time_of_open_shift',
  'common_amounts',
  'current_shift',
  'last_receipt_data',
  'reg_number',
];
const CLOSED_SHIFT_FACTS = SHIFT_FACTS.filter((name) => name !== 'current_shift');

const DAY = 24 * 60 * 60 * 1000;
/** A service that dropped the connection may still be printing: this many half seconds it is asked what came of it. */
const READINGS_AFTER_SILENCE = 7;

const isShiftOpened = ({ printer_state }: VikiFacts) => printer_state?.current_state?.shift_opened === true;

async function notSupported(): Promise<never> {
  throw new FRDriverException(VIKI_OPERATION_NOT_SUPPORTED_MESSAGE);
}

/** One Viki printer behind its service. */
export class VikiDriver implements FiscalDriver {
  readonly version = build.VERSION;
  // The service has no name for these that we know.
  readonly firmwareVersion = null;
  readonly fiscalValidityDate = null;
  readonly frDate = null;
  readonly docqueue = null;
  readonly isOfflineMode = false;
  /** Only registers of this version check marking codes in their storage. */
  readonly ffd = { device: '1.20', memory: '1.20', vatFlag: true };

  readonly #info: KktInfo;
  readonly #log: FRLogger;
  readonly #api: VikiPrinterApi & VikiDiscoveryApi;
  /** The fiscal storage checks one code at a time. */
  readonly #markingCodeOperations: InTurn;
  /**
   * Documents are printed one by one, and whoever asks for the last one waits for it: a report that closed the shift
   * between the halves of a receipt would be taken for that receipt.
   */
  readonly #documents: InTurn;
  #ensuringShift: Promise<FiscalParams | undefined> | undefined;

  constructor(info: KktInfo, log: FRLogger, api: VikiPrinterApi & VikiDiscoveryApi) {
    this.#info = info;
    this.#log = log;
    this.#api = api;
    const printer = `${api.host} ${info.plantNumber}`;
    this.#markingCodeOperations = inTurnAt(`${printer} codes`);
    this.#documents = inTurnAt(`${printer} documents`);
  }

  static async create({ config, log, requireTaxationTypes = false, piritPassword }: VikiDriverSettings) {
    let { plantNumber, deviceName } = config.config;
    if (!plantNumber || !deviceName) {
      const printer = await VikiDriver.getDefaultDevice(config);
      plantNumber ??= printer.plant_number;
      deviceName ??= printer.model.cyrilic;
    }
    const api = createVikiApi(config, plantNumber, fetch);
    const { data } = await api.values({ values: KKT_VALUE_KEYS });
    const told: KktInfo = {
      taxationTypes: parseTaxationTypesFromInfoKkt(data.info_kkt),
      plantNumber,
      deviceName,
      fnNumber: data.fs_number ?? '',
      fiscal: Boolean(data.reg_number),
    };
    const info = await enrichKktInfoWithTaxationTypesFallback(told, api, log, piritPassword);
    log.info(`VikiDriver kktInfo: ${JSON.stringify(info)}`);
    if (requireTaxationTypes && info.taxationTypes.length === 0) throw TaxationTypesNotReceivedOnConnectException;
    return new VikiDriver(info, log, api);
  }

  /** The printer with the wanted plant number; without one, the first that the service knows. */
  static async getDefaultDevice(config: ConnectionRecord): Promise<VikiPrinter> {
    const discovery: VikiDiscoveryApi = createVikiApi(config, undefined, fetch);
    const { data } = await discovery.listFRDevices();
    const wanted = config.config.plantNumber;
    const printer = data.printers.find(({ plant_number }) => !wanted || plant_number === wanted);
    if (!printer) throw DeviceNotFound;
    return printer;
  }

  get taxationTypes() {
    return this.#info.taxationTypes;
  }
  get sn() {
    return this.#info.plantNumber;
  }
  get kktDeviceName() {
    return this.#info.deviceName;
  }
  get fnNumber() {
    return this.#info.fnNumber;
  }
  get fiscal() {
    return this.#info.fiscal;
  }

  get isOpenedShift(): Promise<boolean> {
    return this.#facts(['printer_state']).then(isShiftOpened);
  }

  get shiftExceeds24Hours(): Promise<boolean> {
    return this.#facts(['printer_state', 'date_time_of_open_shift']).then((facts) => {
      const openedAt = formatFiscalDateTime(facts.date_time_of_open_shift);
      return isShiftOpened(facts) && openedAt !== undefined && Date.now() - new Date(openedAt).getTime() > DAY;
    });
  }

  get memstate(): Promise<MemoryState> {
    return this.#documents(() => this.#readMemory());
  }

  get infoCheque(): Promise<void> {
    return Promise.reject(new FRDriverException(INFO_CHEQUE_NOT_SUPPORTED_MESSAGE));
  }
  get continuePrint(): Promise<void> {
    return notSupported();
  }

  is54fz = () => true;
  keepConnection = NOT_SUPPORTED_FN;
  close = NOT_SUPPORTED_FN;
  qr = NOT_SUPPORTED_FN;
  correct = NOT_SUPPORTED_FN;
  checkMarkingCodeValidationStatus = notSupported;
  setKKTValidationStatus = notSupported;
  toggleEmergencyMode = notSupported;

  /** A check ends at once and its code is accepted with it: nothing is left to accept or to cancel one by one. */
  async acceptMarkingCode(): Promise<void> {}
  async cancelMarkingCodeValidation(): Promise<void> {}

  async getFRFiscalParams(): Promise<FiscalParams> {
    this.#log.info('Запрашиваем фискальные параметры');
    return { ...mapFRParams(await this.#facts(SHIFT_FACTS)), fnNumber: this.fnNumber };
  }

  async getOpenShiftFiscalParams(): Promise<FiscalParams> {
    this.#log.info('Запрашиваем фискальные параметры открытия смены');
    return { ...mapOpenShiftFRParams(await this.#facts(SHIFT_FACTS)), fnNumber: this.fnNumber };
  }

  async getCloseShiftState(): Promise<CloseShiftState> {
    this.#log.info('Запрашиваем данные закрываемой смены');
    const facts = await this.#facts(['current_shift', 'shift_counters']);
    return { receiptsCount: getShiftReceiptsCount(facts), shiftNumber: toText(facts.current_shift) };
  }

  async getCloseShiftFiscalParams({ receiptsCount, shiftNumber }: CloseShiftState): Promise<FiscalParams> {
    this.#log.info('Запрашиваем фискальные параметры закрытия смены');
    const facts = await this.#facts(CLOSED_SHIFT_FACTS);
    return { ...mapCloseShiftFRParams(facts, receiptsCount, shiftNumber), fnNumber: this.fnNumber };
  }

  async getPrintMeta(): Promise<PrintMeta> {
    const facts = await this.#facts(['current_shift', 'printer_state']);
    return {
      printedAt: new Date(),
      shiftNumber: resolvePrintShiftNumber(toText(facts.current_shift), isShiftOpened(facts)),
    };
  }

  requireTaxationType(fallback?: FiscalTaxationType): FiscalTaxationType {
    const taxationType = fallback ?? this.taxationTypes[0];
    if (!taxationType) throw UnregisteredTaxationTypeException;
    return taxationType;
  }

  /** Refuses what the register is known not to have; one that told nothing is left to judge for itself. */
  checkTaxationType(taxationType: FiscalTaxationType): void {
    mapTaxationType(taxationType);
    if (this.taxationTypes.length > 0 && !this.taxationTypes.includes(taxationType)) {
      throw UnregisteredTaxationTypeException;
    }
  }

  shift(cashier: Cashier): Promise<FiscalParams> {
    return this.#documents(() => this.#openShift(cashier));
  }

  async ensureShift(cashier: Cashier): Promise<void> {
    await this.#documents(() => this.#openIfClosed(cashier));
  }

  async x({ name }: Cashier): Promise<void> {
    await this.#documents(() => this.#api.xreportPrint({ cashier: { name } }));
  }

  z({ name }: Cashier): Promise<FiscalParams> {
    return this.#documents(async () => {
      const state = await this.getCloseShiftState();
      await this.#api.closeShift({ cashier: { name } });
      return this.getCloseShiftFiscalParams(state);
    });
  }

  async accounting({ name }: Cashier): Promise<void> {
    await this.#documents(() => this.#api.currentStatusReport({ cashier: { name } }));
  }

  async cash(cash: CashRecord): Promise<void> {
    const body = mapCashToDrawerOperationBody(cash, this.requireTaxationType());
    await this.#documents(() => this.#api.cashDrawerOperation(body));
  }

  demo(header?: string, footer?: string): Promise<void> {
    return this.#printText((meta) => buildDemoText(header, footer, meta));
  }

  printPreReceipt(preReceipt: PreReceipt): Promise<void> {
    return this.#printText((meta) => buildPreReceiptText(preReceipt, meta));
  }

  slip(text: string): Promise<void> {
    return this.#printText((meta) => buildSlipText(text, meta));
  }

  async printReceiptText(text: string | undefined): Promise<void> {
    if (text) await this.#api.printText({ text });
  }

  async receipt(rec: FiscalReceiptRecord): Promise<ReceiptResult> {
    return this.#purchase({
      // Made before anything is printed or opened: what can't be sent changes nothing.
      body: mapFRReceiptToPurchaseBody(rec, this.taxationTypes[0]),
      cashier: rec.cashier,
      sum: new Decimal(rec.amount).toFixed(),
      header: rec.receiptHeader,
      footers: [rec.receiptExtraInfo, rec.receiptFooter],
    });
  }

  async createExpenseReceipt(
    formData: ExpenseReceipt,
    cashier: Cashier,
    defaultTaxSystem?: FiscalTaxationType,
  ): Promise<ReceiptResult> {
    this.checkTaxationType(defaultTaxSystem ?? this.taxationTypes[0] ?? 'osn');
    const taxationType = this.requireTaxationType(defaultTaxSystem);
    const body = mapExpenseReceiptToPurchaseBody(formData, cashier.name, taxationType);
    return this.#purchase({ body, cashier, sum: new Decimal(body.payments[0]!.sum).toFixed(), footers: [] });
  }

  async beginMarkingCodeValidation(
    mark: string,
    cashier: Cashier,
    quantity: DecimalText,
    isRefund: boolean,
    uom?: string,
    packQuantity?: DecimalText,
  ): Promise<MarkValidationStatus> {
    // The placeholder of a position without a real code: there is nothing to check.
    if (mark === '0') return 'SUCCESS';
    return this.runMarkingCodeOperation(async () => {
      await this.#openIfClosed(cashier);
      const { data } = await this.#api.checkCodeMark({
        code_mark: mark,
        document_type: isRefund ? 'REFUND' : 'SALE',
        quantity: toNumber(quantity),
        measure: mapMeasure(uom),
        partial_content: toNumber(packQuantity) || undefined,
      });
      const { fs_check_code_mark_failure_reason: reason, fs_check_code_mark_status: status } =
        data?.check_code_mark_status ?? {};
      if (reason == null || status == null) {
        this.#log.error(`Результат проверки КМ ${mark}: ${FS_KM_UNKNOWN_RESULT}`);
        throw new NativeLibraryError(undefined, FS_KM_UNKNOWN_RESULT);
      }
      this.#log.info(
        `Результат проверки КМ ${mark} - ${reason}: ${FS_KM_CHECK_RESULT[reason] ?? FS_KM_UNKNOWN_RESULT}`,
      );
      await this.#api.adoptCodeMarkPUT();
      if (UNKNOWN_FS_CHECK_RESULTS.includes(reason) || !isBitSet(status, 0)) return 'UNKNOWN';
      return isBitSet(status, 1) && isBitSet(status, 3) ? 'SUCCESS' : 'FAILED';
    });
  }

  async clearMarkingCodeValidationResult(): Promise<void> {
    await this.runMarkingCodeOperation(async () => {
      await this.#api.adoptCodeMarkDEL().catch((error) => {
        // There was nothing to clear.
        if (!isVikiInfoError(error)) throw error;
      });
    });
  }

  runMarkingCodeOperation<T>(operation: () => Promise<T>): Promise<T> {
    return this.#markingCodeOperations(operation);
  }

  async #facts(values: readonly VikiFactName[]): Promise<VikiFacts> {
    return (await this.#api.values({ values })).data;
  }

  #printText(build: (meta: PrintMeta) => string | undefined): Promise<void> {
    return this.#documents(async () => this.printReceiptText(build(await this.getPrintMeta())));
  }

  async #readMemory(): Promise<MemoryState> {
    const facts = await this.#facts(SHIFT_FACTS);
    const { fs_number = 0, fiscal_sign = '', receipt_number = 0 } = facts.last_receipt_data ?? {};
    return {
      documentNumber: fs_number,
      lastReceipt: facts.last_receipt_data && {
        num: String(receipt_number),
        fiscalDocumentNumber: String(fs_number),
        fiscalSign: fiscal_sign,
        fnNumber: this.fnNumber,
      },
      fiscalParams: { ...mapFRParams(facts), fnNumber: this.fnNumber },
    };
  }

  /** A receipt and a code check may both find the shift closed: they open it together. */
  #openIfClosed(cashier: Cashier): Promise<FiscalParams | undefined> {
    this.#ensuringShift ??= this.#lookAndOpen(cashier).finally(() => {
      this.#ensuringShift = undefined;
    });
    return this.#ensuringShift;
  }

  async #lookAndOpen(cashier: Cashier): Promise<FiscalParams | undefined> {
    return (await this.isOpenedShift) ? undefined : this.#openShift(cashier);
  }

  async #openShift({ name }: Cashier): Promise<FiscalParams> {
    await this.#api.openShift({ cashier: { name } });
    return this.getOpenShiftFiscalParams();
  }

  #purchase(document: {
    body: object;
    cashier: Cashier;
    sum: string;
    header?: string;
    footers: (string | undefined)[];
  }): Promise<ReceiptResult> {
    const { body, cashier, sum, header, footers } = document;
    return this.#documents(async () => {
      const opened = await this.#openIfClosed(cashier);
      await this.printReceiptText(header);
      const result = await registerOnce({
        send: async () => {
          const { data } = await this.#api.purchase(body);
          const { lastdoc, fiscalParams } = mapPurchaseResponseToReceipt(data, this.fnNumber, sum);
          return { lastdoc: completeReference(lastdoc, sum), fiscalParams };
        },
        memory: () => this.#readMemory(),
        sum,
        readings: READINGS_AFTER_SILENCE,
      });
      // The receipt stands: a failure from here on must not offer the sale again.
      try {
        for (const footer of footers) await this.printReceiptText(footer);
      } catch (error) {
        this.#log.error(`Текст после чека не напечатан: ${error}`);
      }
      const fiscalParams = opened ?? (await this.getFRFiscalParams().catch(() => result.fiscalParams));
      return { ...result, fiscalParams };
    });
  }
}
