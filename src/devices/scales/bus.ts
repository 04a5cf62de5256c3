import type { Channel } from '#bus/contract.ts';
import type { PortEntry } from '#shared/serial-ports/bus.ts';
import type { ConnectedScales } from './driver.ts';

/** What reconnects the scales; the rest of the record is the settings screen's. */
export type ScalesSettings = { port: string; vendor: string; [field: string]: unknown };

export interface ScalesOperations {
  /** Also forgets the scales, but only for exactly `true`. */
  closeConnect(dropSettings: boolean): void;
  getWeight(): string;
  findScales(ports: PortEntry[]): ConnectedScales | null;
  /** The record as text. */
  getScalesSettings(): string | undefined;
  createScales(vendor: string): void;
  recordScalesSettings(settings: ScalesSettings): void;
  reconnectScales(): ConnectedScales | null;
  checkScales(): boolean;
  connectTestScales(vendor: string): ConnectedScales;
}

export const SCALES_BUS_CHANNEL: Channel<ScalesOperations> = 'scalesBus';
