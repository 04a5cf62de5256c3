import type { Channel } from '#bus/contract.ts';

export type ServiceStatus =
  'RUNNING' | 'STOPPED' | 'START_PENDING' | 'STOP_PENDING' | 'CONTINUE_PENDING' | 'PAUSE_PENDING' | 'PAUSED';

/** A Windows service, by the name that was looked for. */
export interface WindowsService {
  name: string;
  exists: boolean;
  status?: ServiceStatus;
}

export interface RegisterDriver {
  name: string;
  exists: boolean;
  arch: 'x86' | 'x64' | 'unknown';
}

/** What stands on the workstation. A part whose check failed is absent. */
export interface EnvCheckResult {
  /** The code of the country that the workstation's public address belongs to. */
  country?: string;
  services?: Record<'esm' | 'lm' | 'atol', WindowsService[]>;
  programs?: { esm: { installed: boolean; pids: number[] } };
  drivers?: Record<'poscenter' | 'atol10' | 'shtrikh', RegisterDriver>;
}

export interface EnvCheckOperations {
  /** Nothing off Windows, and where nobody knows what to look for. */
  check(): Promise<EnvCheckResult | undefined>;
}

export const ENV_CHECK_BUS_CHANNEL: Channel<EnvCheckOperations> = 'envCheckBus';
export const ENV_CHECK_WORKER_BUS_CHANNEL: Channel<EnvCheckOperations> = 'envCheckWorkerBus';
