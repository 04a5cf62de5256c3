import { createBusClient } from '#bus/core.ts';
import type { CallMeta } from '#bus/meta.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { followOperation } from '#maintenance/error-reports/policy.ts';
import { PioTMode } from '#shared/domain/context.ts';
import type { FiscalTaxationType } from '#shared/domain/tax-systems.ts';
import { logger } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { appRandomUUID } from '#shared/run/ids.ts';
import { testEnv } from '#shared/run/test-env.ts';
import { TimeLimitError, within } from '#shared/utils/within.ts';
import { CHANNEL_NAME, getErrorSerializer } from '../channel.ts';
import { DeviceNotFound, installFiscalErrors } from '../errors.ts';
import type { ExpenseReceipt, FiscalOperationName, FiscalOperations } from '../operations.ts';
import type { Cashier, FiscalReceiptRecord, ReceiptResult } from '../records.ts';
import { uzEposBusClient } from './epos/bus.ts';
import { eposError } from './epos/errors.ts';
import { frDriverBusMockService } from './mock-service.ts';

type Payload<Name extends FiscalOperationName> = Parameters<FiscalOperations[Name]>;
type Answer<Name extends FiscalOperationName> = ReturnType<FiscalOperations[Name]>;

// The sales application compares the errors of these calls with its globals.
installFiscalErrors();

export const createFrDriverBusClient = () =>
  createBusClient(CHANNEL_NAME, createWindowTransport({ errorSerializer: getErrorSerializer }));
const frDriver = createFrDriverBusClient();

/** Milliseconds after which a fiscal module that hangs counts as one that isn't there. */
const MODULE_LIMIT = 10_000;
/** It closes its shift only once the tax office has the report. */
const CLOSING_LIMIT = 30_000;

/** What a register tells at once, or never: it may hang for good, and whoever wants to sell waits for it. */
const STATE: readonly FiscalOperationName[] = ['isOpenedShift', 'shiftExceeds24Hours'];
const STATE_LIMIT = 30_000;

let underWay = 0;
/** Whether the register has not answered yet: it may be printing. */
export const isRegisterBusy = () => underWay > 0;

async function callRegister(action: FiscalOperationName, payload: unknown[], meta?: CallMeta): Promise<unknown> {
  if (!Settings.get.rules.hasFiscalModule) {
    const call = frDriver[action].withMeta(meta) as (...args: unknown[]) => Promise<unknown>;
    const answer = call(...payload);
    if (!STATE.includes(action)) return answer;
    return within(STATE_LIMIT, answer).catch((failure: unknown) => {
      throw failure instanceof TimeLimitError ? DeviceNotFound : failure;
    });
  }
  const call = uzEposBusClient[action] as (...args: unknown[]) => Promise<unknown>;
  const answer = call(...payload);
  // A receipt has its own limit: the customer may still be confirming his payment.
  const inTime = action === 'receipt' ? answer : within(action === 'printZ' ? CLOSING_LIMIT : MODULE_LIMIT, answer);
  return inTime.catch((cause: unknown) => {
    const failure = cause instanceof TimeLimitError ? eposError('CASH_REGISTER_ERROR', cause) : cause;
    logger.error('EPOS ERROR', action, payload, failure);
    throw failure;
  });
}

async function sendToRegister(...call: Parameters<typeof callRegister>): Promise<unknown> {
  underWay += 1;
  try {
    return await callRegister(...call);
  } finally {
    underWay -= 1;
  }
}

/** Sends one fiscal operation the way that the workstation's country asks for at this moment. */
export function sendUntracked<Name extends FiscalOperationName>(
  action: Name,
  payload: Payload<Name>,
  meta?: CallMeta,
): Answer<Name> {
  const answer =
    testEnv.IS_UI_TEST && frDriverBusMockService.testId
      ? frDriverBusMockService.proxySend(action, payload, sendToRegister)
      : sendToRegister(action, payload, meta);
  return answer as Answer<Name>;
}

/** Sends one fiscal operation; its lines in the logs of all processes share a new correlation id. */
export function send<Name extends FiscalOperationName>(action: Name, ...payload: Payload<Name>): Answer<Name> {
  const correlationId = appRandomUUID();
  const call = () => sendUntracked(action, payload, { correlationId }) as Promise<unknown>;
  // The worker reports a failure: here it only explains what else may go wrong.
  return followOperation('fr_command', action, call, correlationId) as Answer<Name>;
}

export async function receipt(rec: FiscalReceiptRecord): Promise<ReceiptResult> {
  const { name, receiptType, payment, positions } = rec;
  logger.info('Формирование чека', { name, receiptType, sum: payment.sum, positions: positions.length });
  const unchecked = positions.find(({ marks }) => marks?.marks.some(({ chzCheckResult }) => !chzCheckResult?.data));
  if (unchecked) {
    logger.error('Ошибка формирования чека - обнаружен код маркировки без данных от ЧЗ');
    logger.info('Позиция чека:', unchecked.name);
    for (const [index, { value, status, chzCheckResult }] of unchecked.marks!.marks.entries()) {
      logger.info(`КМ ${index + 1}:`, { value, status, chzCheckResult });
    }
  }
  const result = await send('receipt', { rec });
  logger.info('Чек сформирован', result);
  return result;
}

/** `defaultTaxSystem` is already the register's word, such as "osn". */
export async function createExpenseReceipt(
  formData: ExpenseReceipt,
  cashier: Cashier,
  defaultTaxSystem?: FiscalTaxationType,
): Promise<ReceiptResult> {
  const receiptItems = formData.receiptItems.map((item) => ({
    ...item,
    // Without digits this is the plain notation, never an exponent.
    price: item.price.toFixed(),
    quantity: item.quantity.toFixed(),
  }));
  return send('createExpenseReceipt', { formData: { ...formData, receiptItems }, cashier, defaultTaxSystem });
}

/** Chooses the maker of the register; codes that the ESP service checks need the maker's other libraries. */
export async function makeFRprovider(vendorType: string, libpaths: string[], espLibpaths?: string[]): Promise<void> {
  const { isMarkingEnabled, piotSettings } = applicationContextService.ac?.remoteSettings ?? {};
  const isESPPIoTEnabled = isMarkingEnabled === true && piotSettings?.mode === PioTMode.ESP;
  await send('makeFRprovider', {
    libpaths: (isESPPIoTEnabled && espLibpaths) || libpaths,
    vendorType,
    isESPPIoTEnabled,
  });
}

export const deactivateEmergencyMode = (): Promise<void> => send('deactivateEmergencyMode');
