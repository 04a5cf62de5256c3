/*
 * Drives a Viki printer through the HTTP service that stands before it, in the shape the shared
 * register driver expects. VikiDriver.create finds the printer, reads its lasting facts once and
 * builds the driver; from then on each operation maps its input to a request body, sends it, and
 * reads the values it needs back with a separate request. The marking check is the delicate part:
 * the service holds one code at a time, so a checked code is accepted at once, and a lost answer
 * is made good before the next check.
 */
import { type Kopecks, toUnitsText } from '#shared/domain/money.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { build } from '#shared/run/build.ts';
import { toNumber } from '#shared/utils/numbers.ts';
import { isBitSet } from '#shared/utils/objects.ts';
import { limitedFetch } from '#shell/limited-fetch.ts';
import { completeReference } from '../../complete-reference.ts';
import {
  DeviceNotFound,
  FRDriverException,
  NativeLibraryError,
  TaxationTypesNotReceivedOnConnectException,
  UnregisteredTaxationTypeException,
} from '../../errors.ts';
import type { ConnectionRecord, MarkValidationRequest, MarkValidationStatus } from '../../operations.ts';
import type { FiscalParams, MemoryState, ReceiptResult } from '../../records.ts';
import type { VikiFactName, VikiFacts, VikiPrinter } from '../../viki/answers.ts';
import { createVikiApi, type SendRequest, type VikiDiscoveryApi, type VikiPrinterApi } from '../../viki/client.ts';
import {
  FS_KM_CHECK_RESULT,
  FS_KM_UNKNOWN_RESULT,
  INFO_CHEQUE_NOT_SUPPORTED_MESSAGE,
  isVikiInfoError,
  LIST_FR_DEVICES_TIMEOUT_MILLIS,
  UNKNOWN_FS_CHECK_RESULTS,
  VIKI_OPERATION_NOT_SUPPORTED_MESSAGE,
} from '../../viki/errors.ts';
import type { FRLogger } from '../logger.ts';
import { resolvePrintShiftNumber } from '../plain-texts.ts';
import type { ReceiptDocument } from '../register/document.ts';
import type { Register, RegisterFacts, RegisterState } from '../register/register.ts';
import {
  formatFiscalDateTime,
  getShiftReceiptsCount,
  lastDocumentNumber,
  mapCloseShiftFRParams,
  mapFRParams,
  mapOpenShiftFRParams,
  parseTaxationTypesFromInfoKkt,
  toText,
} from './fiscal-params.ts';
import { mapCashToDrawerOperationBody, mapFRReceiptToPurchaseBody, mapPurchaseResponseToReceipt } from './receipt.ts';
import { mapMeasure } from './tables.ts';
import { enrichKktInfoWithTaxationTypesFallback } from './tcp-proxy.ts';

/** What is read from the printer once, when it is connected. */
export interface KktInfo {
  taxationTypes: FiscalTaxationType[];
  plantNumber: string;
  deviceName: string;
  /**
   * Kept from the connection and put into the results of later operations, without being asked for
   * again.
   */
  fnNumber: string;
  fiscal: boolean;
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
/**
 * The number of a closed shift is read before the closing, so it isn't asked for afterwards.
 */
const CLOSED_SHIFT_FACTS = SHIFT_FACTS.filter((name) => name !== 'current_shift');

const STATE_FACTS: readonly VikiFactName[] = ['printer_state', 'current_shift', 'date_time_of_open_shift'];

const DAY = 24 * 60 * 60 * 1000;

/**
 * Being async, it rejects like any other operation and never throws at the call itself.
 */
async function notSupported(): Promise<never> {
  throw new FRDriverException(VIKI_OPERATION_NOT_SUPPORTED_MESSAGE);
}

/** One Viki printer behind its service. It can't be closed or kept awake, and prints neither QR codes nor corrections. */
export class VikiDriver implements Register {
  readonly facts: RegisterFacts;
  readonly deviceName: string;
  readonly is54fz = true;
  readonly #log: FRLogger;
  readonly #api: VikiPrinterApi & VikiDiscoveryApi;

  constructor(
    { taxationTypes, plantNumber, deviceName, fnNumber, fiscal }: KktInfo,
    log: FRLogger,
    api: VikiPrinterApi & VikiDiscoveryApi,
  ) {
    this.deviceName = deviceName;
    this.#log = log;
    this.#api = api;
    this.facts = {
      version: build.VERSION,
      // The service has no name for these two that we know.
      firmwareVersion: null,
      fiscalValidityDate: null,
      sn: plantNumber,
      fiscal,
      fnNumber,
      taxationTypes,
      isOfflineMode: false,
      // Only registers of this version check marking codes in their storage.
      ffd: { device: '1.20', memory: '1.20', vatFlag: true },
    };
  }

  static async create({ config, log, requireTaxationTypes = false, piritPassword }: VikiDriverSettings) {
    // Whoever connects a printer stands before it and waits; a service on a slow machine takes its time for each answer.
    const request: SendRequest = (url, init) =>
      limitedFetch(url, { ...init, signal: AbortSignal.timeout(LIST_FR_DEVICES_TIMEOUT_MILLIS) });
    let { plantNumber, deviceName } = config.config;
    // With both known the discovery request is saved. If one is missing, the printer found fills
    // the gap, and a name given by the user stays.
    if (!plantNumber || !deviceName) {
      const printer = await VikiDriver.getDefaultDevice(config, request);
      plantNumber ??= printer.plant_number;
      deviceName ??= printer.model.cyrilic;
    }
    const api = createVikiApi(config, plantNumber, request);
    // One request for three values: the registration number tells whether the printer is fiscal,
    // the storage number and the packed info give the rest.
    const { data } = await api.values({ values: KKT_VALUE_KEYS });
    const told: KktInfo = {
      taxationTypes: parseTaxationTypesFromInfoKkt(data.info_kkt),
      plantNumber,
      deviceName,
      fnNumber: data.fs_number ?? '',
      fiscal: Boolean(data.reg_number),
    };
    // The fallback gets a chance to supply tax systems before the check below, so a printer is
    // refused only when both ways yielded none.
    const info = await enrichKktInfoWithTaxationTypesFallback(told, api, log, piritPassword);
    log.info(`VikiDriver kktInfo: ${JSON.stringify(info)}`);
    if (requireTaxationTypes && info.taxationTypes.length === 0) throw TaxationTypesNotReceivedOnConnectException;
    // The driver gets a client of its own on plain limitedFetch: the timeout set above belongs to
    // connecting and doesn't apply to later operations.
    return new VikiDriver(info, log, createVikiApi(config, plantNumber, limitedFetch));
  }

  /** The printer with the wanted plant number; without one, the first that the service knows. */
  static async getDefaultDevice(config: ConnectionRecord, request: SendRequest): Promise<VikiPrinter> {
    const discovery: VikiDiscoveryApi = createVikiApi(config, undefined, request);
    const { data } = await discovery.listFRDevices();
    const wanted = config.config.plantNumber;
    // No wanted number matches the first printer. An empty list matches nothing and ends in
    // DeviceNotFound, as an unlisted number does.
    const printer = data.printers.find(({ plant_number }) => !wanted || plant_number === wanted);
    if (!printer) throw DeviceNotFound;
    return printer;
  }

  async state(): Promise<RegisterState> {
    const facts = await this.#facts(STATE_FACTS);
    // A printer that doesn't tell its state counts as one with a closed shift.
    const isOpenedShift = facts.printer_state?.current_state?.shift_opened === true;
    const openedAt = formatFiscalDateTime(facts.date_time_of_open_shift);
    return {
      isOpenedShift,
      shiftExceeds24Hours: isOpenedShift && openedAt !== undefined && Date.now() - new Date(openedAt).getTime() > DAY,
      shiftNumber: resolvePrintShiftNumber(toText(facts.current_shift), isOpenedShift),
      frDate: null,
      docqueue: null,
    };
  }

  async memory(): Promise<MemoryState> {
    const facts = await this.#facts(SHIFT_FACTS);
    const { fnNumber } = this.facts;
    // fnNumber stands last, so the number read at connection wins over one from the mapping.
    const fiscalParams = { ...mapFRParams(facts), fnNumber };
    const { fiscal_sign: fiscalSign, receipt_number: num } = facts.last_receipt_data ?? {};
    const documentNumber = lastDocumentNumber(facts, fnNumber);
    // Without a complete last receipt the fiscal parameters are returned alone. The comparison
    // with null lets a receipt number of 0 through.
    if (fiscalSign == null || num == null || documentNumber === undefined) return { fiscalParams };
    const lastReceipt = { num: toText(num), fiscalDocumentNumber: toText(documentNumber), fiscalSign, fnNumber };
    return { documentNumber, lastReceipt, fiscalParams };
  }

  async openShift(name: string): Promise<FiscalParams> {
    await this.#api.openShift({ cashier: { name } });
    this.#log.info('Запрашиваем фискальные параметры открытия смены');
    return { ...mapOpenShiftFRParams(await this.#facts(SHIFT_FACTS)), fnNumber: this.facts.fnNumber };
  }

  async closeShift(name: string): Promise<FiscalParams> {
    this.#log.info('Запрашиваем данные закрываемой смены');
    // Must be read before the closing: the number and the receipt count belong to the shift that
    // is about to end, and CLOSED_SHIFT_FACTS no longer asks for them.
    const closing = await this.#facts(['current_shift', 'shift_counters']);
    await this.#api.closeShift({ cashier: { name } });
    this.#log.info('Запрашиваем фискальные параметры закрытия смены');
    const closed = await this.#facts(CLOSED_SHIFT_FACTS);
    const params = mapCloseShiftFRParams(closed, getShiftReceiptsCount(closing), toText(closing.current_shift));
    return { ...params, fnNumber: this.facts.fnNumber };
  }

  /**
   * Maps the document and throws the result away. A document that can't be mapped is refused by
   * the mapper's exception without a request to the printer.
   */
  check(document: ReceiptDocument): void {
    mapFRReceiptToPurchaseBody(document);
  }

  async receipt(document: ReceiptDocument): Promise<ReceiptResult> {
    // Stands outside the try below: a failure of the purchase itself has to reach the caller.
    const { data } = await this.#api.purchase(mapFRReceiptToPurchaseBody(document));
    const { fnNumber } = this.facts;
    const sum = toUnitsText(document.total);
    const printed = mapPurchaseResponseToReceipt(data, fnNumber, sum);
    const lastdoc = completeReference(printed.lastdoc, sum);
    // The receipt stands: nothing from here on may fail it.
    try {
      // An expense has its comment as a requisite alone.
      if (document.receipt?.receiptExtraInfo) await this.text(document.receipt.receiptExtraInfo);
      this.#log.info('Запрашиваем фискальные параметры');
      // Fresh values are preferred; if the extra text or this request fails, the parameters from
      // the answer to the purchase take their place.
      return { lastdoc, fiscalParams: { ...mapFRParams(await this.#facts(SHIFT_FACTS)), fnNumber } };
    } catch (error) {
      // Logged and not thrown, since a caller that saw an error might print the same receipt
      // again.
      this.#log.error(`Чек напечатан, но не всё после него: ${error}`);
      return { lastdoc, fiscalParams: printed.fiscalParams };
    }
  }

  async cash(amount: Kopecks, cashier: string): Promise<void> {
    // A cash movement names a tax system in its body, and the first registered one serves. With an
    // empty list nothing is sent.
    const [taxationType] = this.facts.taxationTypes;
    if (!taxationType) throw UnregisteredTaxationTypeException;
    await this.#api.cashDrawerOperation(mapCashToDrawerOperationBody(amount, cashier, taxationType));
  }

  async report(kind: 'x' | 'accounting', name: string): Promise<void> {
    // The function is taken off the client and called without it, so the client's methods mustn't
    // rely on this.
    const print = kind === 'x' ? this.#api.xreportPrint : this.#api.currentStatusReport;
    await print({ cashier: { name } });
  }

  async text(text: string): Promise<void> {
    await this.#api.printText({ text });
  }

  async info(): Promise<void> {
    throw new FRDriverException(INFO_CHEQUE_NOT_SUPPORTED_MESSAGE);
  }

  continuePrint = notSupported;
  markStatus = notSupported;
  setEmergencyMode = notSupported;

  async checkMark({
    mark,
    quantity,
    isRefund,
    uom,
    packQuantity,
  }: MarkValidationRequest): Promise<MarkValidationStatus> {
    // A function, so that the same request can be sent again after the recovery below. A pack
    // quantity of 0 is left out as undefined.
    const check = () =>
      this.#api.checkCodeMark({
        code_mark: mark,
        document_type: isRefund ? 'REFUND' : 'SALE',
        quantity: toNumber(quantity),
        measure: mapMeasure(uom),
        partial_content: toNumber(packQuantity) || undefined,
      });
    // The recovery happens once: accept the waiting code, then repeat the check. If the repeat
    // fails, its error goes to the caller, as does any first error of another kind.
    const { data } = await check().catch(async (error) => {
      if (!isVikiInfoError(error)) throw error;
      // An answer was lost before: the code of that check still waits, and would hold up every further one.
      await this.#api.adoptCodeMarkPUT();
      return check();
    });
    const { fs_check_code_mark_failure_reason: reason, fs_check_code_mark_status: status } =
      data?.check_code_mark_status ?? {};
    // Compared with null because 0 is a real reason. No verdict can be given without both values,
    // and the code isn't accepted on this path.
    if (reason == null || status == null) {
      this.#log.error(`Результат проверки КМ ${mark}: ${FS_KM_UNKNOWN_RESULT}`);
      throw new NativeLibraryError(undefined, FS_KM_UNKNOWN_RESULT);
    }
    this.#log.info(`Результат проверки КМ ${mark} - ${reason}: ${FS_KM_CHECK_RESULT[reason] ?? FS_KM_UNKNOWN_RESULT}`);
    // Comes before the verdict on purpose: codes that fail or stay unknown must be accepted too,
    // or they would hold up the next check.
    await this.#acceptCode();
    // Bit 0 says whether there is a result to judge. Status 10 lacks it and is unknown, and a
    // reason from the list makes even status 11 unknown.
    if (UNKNOWN_FS_CHECK_RESULTS.includes(reason) || !isBitSet(status, 0)) return 'UNKNOWN';
    // Both bits are needed: 11 = 1 + 2 + 8 has them and succeeds, while 3 = 1 + 2 lacks bit 3 and
    // fails.
    return isBitSet(status, 1) && isBitSet(status, 3) ? 'SUCCESS' : 'FAILED';
  }

  /** A check ends at once and its code is accepted with it: nothing is left to accept or to cancel one by one. */
  async acceptMark(): Promise<void> {}
  async cancelMark(): Promise<void> {}

  async clearMarks(): Promise<void> {
    // Clearing twice is harmless, but any other failure goes on to the caller.
    await this.#api.adoptCodeMarkDEL().catch((error) => {
      // There was nothing to clear.
      if (!isVikiInfoError(error)) throw error;
    });
  }

  /** Once more when the answer is lost; nothing waits any more when it was accepted the first time. */
  async #acceptCode(): Promise<void> {
    await this.#api.adoptCodeMarkPUT().catch(async (failure) => {
      // DeviceNotFound is one shared object, so it is compared by identity. Here it means that no
      // answer came, which leaves open whether the code was accepted; other failures are passed on
      // without a second try.
      if (failure !== DeviceNotFound) throw failure;
      await this.#api.adoptCodeMarkPUT().catch((error) => {
        // The service finding nothing to accept shows that the first try had worked, so it counts
        // as success.
        if (!isVikiInfoError(error)) throw error;
      });
    });
  }

  /**
   * A value that the printer doesn't tell may be absent from the answer, so callers have to expect
   * undefined fields.
   */
  async #facts(values: readonly VikiFactName[]): Promise<VikiFacts> {
    return (await this.#api.values({ values })).data;
  }
}
