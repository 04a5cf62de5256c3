import type { Breadcrumb } from './event.ts';
import { identifier, oneOf, pick, sanitizeUrl, wholeNumber } from './safe-values.ts';
import {
  BREADCRUMB_CATEGORIES,
  COMMAND,
  CORRELATION_ID,
  DEVICE_STATES,
  DEVICES,
  FR_VENDORS,
  HTTP_BREADCRUMBS,
  OPERATION,
  SCREEN,
} from './vocabulary.ts';

type Data = Record<string, unknown>;

const request = ({ method, url, status_code }: Data): Data => ({
  method: pick(/^[A-Z]{3,7}$/, method),
  url: sanitizeUrl(url),
  status_code: wholeNumber(status_code),
});

const KEPT_DATA: Record<string, (data: Data) => Data> = {
  ...Object.fromEntries(HTTP_BREADCRUMBS.map((category) => [category, request])),
  'app.screen': ({ screen }) => ({ screen: pick(SCREEN, screen) }),
  'app.device': ({ device, state, vendor }) => ({
    device: oneOf(DEVICES, device),
    state: oneOf(DEVICE_STATES, state),
    vendor: oneOf(FR_VENDORS, vendor),
  }),
  'app.operation': ({ operation, command, phase, outcome, duration_ms, correlation_id }) => ({
    operation: pick(OPERATION, operation),
    command: pick(COMMAND, command),
    phase: oneOf(['start', 'end'], phase),
    outcome: oneOf(['ok', 'error'], outcome),
    duration_ms: wholeNumber(duration_ms, 0),
    correlation_id: pick(CORRELATION_ID, correlation_id),
  }),
};

export function redactBreadcrumb({ category, timestamp, level, type, data }: Breadcrumb): Breadcrumb {
  const known = oneOf(BREADCRUMB_CATEGORIES, category) ?? 'diagnostic';
  return {
    category: known,
    timestamp,
    level,
    type: identifier(type),
    data: data && KEPT_DATA[known]?.(data),
  };
}
