export type MarkPair = readonly [start: string, end: string];

export type Extra = Record<string, string | undefined>;
export type Values = Record<string, number | string>;

/** What a finished metric tells; times are milliseconds since its origin. */
export type Summary = {
  /** Marks and durations by name. */
  metrics: Record<string, number | undefined>;
  values: Values;
  extra: Extra;
  /** The memory of the main process. */
  rssMb: number;
};

export type MetricDefinition = {
  /** The mark that finishes the metric. */
  finishMark: string;
  /** The times that stand out in the report. */
  measurements: readonly string[];
  /** Steps that the report shows from their start to their end. */
  pairs: readonly MarkPair[];
  durations: Readonly<Record<string, MarkPair>>;
  /** Marks of which the first one counts. */
  onceMarks?: readonly string[];
  variant?(summary: Summary): string | undefined;
};

export const SYNC_STAGES = [
  'send_data',
  'remote_settings',
  'product_folders',
  'assortment',
  'gtins',
  'counterparties',
  'discounts',
  'customer_orders',
  'serials',
] as const;

const stage = (name: string): MarkPair => [`${name}_started`, `${name}_finished`];
const MEASURED_STAGES = SYNC_STAGES.filter((name) => name !== 'product_folders' && name !== 'serials');
const SYNC_TYPES = ['auth', 'manual', 'fast', 'relogin'];

export const METRICS = {
  startup: {
    finishMark: 'ready',
    measurements: ['window_visible', 'first_screen', 'ready'],
    pairs: [stage('sync')],
    durations: { app_init: ['app_init_started', 'first_screen'], sync: stage('sync') },
    onceMarks: ['first_screen', 'ready'],
    variant: ({ extra }) => ({ login: 'login', initialized: 'authorized' })[extra.screen ?? ''],
  },
  auth: {
    finishMark: 'ready',
    measurements: ['credentials_checked', 'ready'],
    pairs: [['app_init_started', 'first_screen'], stage('sync')],
    durations: {
      store_choice: ['credentials_checked', 'store_selected'],
      app_init: ['app_init_started', 'first_screen'],
      sync: stage('sync'),
      after_store: ['store_selected', 'ready'],
    },
    variant: ({ extra }) => (extra.stores === 'multi' ? 'multi_store' : undefined),
  },
  sync: {
    finishMark: 'finished',
    measurements: ['finished'],
    pairs: SYNC_STAGES.map(stage),
    durations: Object.fromEntries(MEASURED_STAGES.map((name) => [name, stage(name)])),
    variant: ({ extra }) => SYNC_TYPES.find((type) => type === extra.type),
  },
  piotDiagnostic: {
    finishMark: 'finished',
    measurements: ['finished'],
    pairs: ['env_check', 'orchestrator_check', 'esm_check'].map(stage),
    durations: {},
  },
} satisfies Record<string, MetricDefinition>;

export type MetricId = keyof typeof METRICS;
