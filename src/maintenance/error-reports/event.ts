/** What a report is made of, in the format of the crash-report service. Whatever stands in it is still to be redacted. */
export type Frame = {
  filename?: string;
  abs_path?: string;
  function?: string;
  module?: string;
  lineno?: number;
  colno?: number;
  in_app?: boolean;
  instruction_addr?: string;
};
export type Stack = { frames?: Frame[] };

type Mechanism = { type?: string; handled?: boolean; synthetic?: boolean };
export type ExceptionValue = {
  type?: string;
  value?: string;
  mechanism?: Mechanism;
  stacktrace?: Stack;
  thread_id?: number;
};

type Thread = { id?: number; crashed?: boolean; current?: boolean; stacktrace?: Stack };

/** How many steps before an error go along with its report. */
export const KEPT_BREADCRUMBS = 50;

export type Breadcrumb = {
  category?: string;
  /** Seconds since 1970, like every time in a report. */
  timestamp?: number;
  level?: string;
  type?: string;
  message?: string;
  data?: Record<string, unknown>;
};

type LoadedImage = {
  type?: string;
  code_id?: string;
  debug_id?: string;
  image_addr?: string;
  image_size?: number;
  code_file?: string;
  debug_file?: string;
};

export type ReportEvent = {
  event_id?: string;
  timestamp?: number;
  start_timestamp?: number;
  /** "native": a process of the register has died. */
  platform?: string;
  release?: string;
  dist?: string;
  environment?: string;
  level?: string;
  exception?: { values?: ExceptionValue[] };
  threads?: { values?: Thread[] };
  tags?: Record<string, unknown>;
  contexts?: Record<string, Record<string, unknown> | undefined>;
  breadcrumbs?: Breadcrumb[];
  user?: { id?: unknown };
  debug_meta?: { images?: LoadedImage[] };
};
