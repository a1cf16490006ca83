import {
  FAULT_CLASSES,
  FAULT_ORIGINS,
  FAULT_PHASES,
  REPORTED_SURFACES,
} from '../../contracts/bridges/faultReport.ts';
import { AGENT_LOAD_OUTCOMES } from '../../contracts/host/reportValues.ts';
import { isOneOf } from '../../foundation/validate/records.ts';
import { STARTUP_TIMELINE_LEGS } from '../startup/timelineLegs.ts';

export type RowLevel = 'info' | 'warn' | 'error';
export type RowFailure = 'missing_field' | 'bad_app_id' | 'bad_signal' | 'bad_enum' | 'bad_id' | 'bad_number';

/** How a field's text in a row is read, and the failure when it can't be. */
interface Field<Value> {
  parse(text: string): Value | undefined;
  failure: RowFailure;
}

const word = <const Word extends string>(...words: readonly Word[]): Field<Word> => ({
  parse: (text) => (isOneOf(words, text) ? text : undefined),
  failure: 'bad_enum',
});
const count: Field<number> = {
  parse: (text) => (/^\d{1,12}$/.test(text) ? Number(text) : undefined),
  failure: 'bad_number',
};
const flag: Field<boolean> = {
  parse: (text) => (text === 'true' ? true : text === 'false' ? false : undefined),
  failure: 'bad_enum',
};
const view: Field<string> = {
  parse: (text) => (/^(?=.{1,128}$)[a-z0-9-]+(?:\/[a-z0-9-]+)*$/.test(text) ? text : undefined),
  failure: 'bad_id',
};
const errorClass = word(...FAULT_CLASSES);

export const BOOT_OUTCOMES = ['pending', 'ready', 'failed', 'aborted', 'stuck'] as const;
const BOOT_CAUSES = ['none', 'load_failed', 'window_gone', 'main_fault'] as const;
const SESSION_RESULTS = ['clean', 'cut_off', 'cut_off_quitting', 'window_crash', 'main_fault'] as const;
export const CHILD_KINDS = ['coordinator', 'daemon'] as const;
export const PROCESS_CLASSES = [
  ...['main', 'browser', 'renderer', 'gpu', 'utility', 'helper', 'child'],
] as const;

interface Signal {
  fields: Readonly<Record<string, Field<unknown>>>;
  /** The field that tells one row of the signal from another. */
  reason?: string;
  /** Info where none is given, also for single reasons. */
  level?: RowLevel | Readonly<Record<string, RowLevel>>;
}

/** What is worth knowing of how a run of the app went. None of it comes from a user. */
export const SIGNALS = {
  session_start: { fields: {} },
  blank_window: { fields: {}, level: 'error' },
  crash_loop: { fields: { reloads: count }, level: 'error' },
  previous_session: {
    reason: 'result',
    level: { cut_off: 'error', cut_off_quitting: 'warn', window_crash: 'error', main_fault: 'error' },
    fields: {
      result: word(...SESSION_RESULTS),
      uptimeBucketMs: count,
      bootOutcome: word(...BOOT_OUTCOMES),
      mainFaultSeen: flag,
      childDeathBucket: count,
      topChild: word('none', ...CHILD_KINDS),
      endedWhileQuitting: flag,
      sameVersion: flag,
      droppedRows: count,
    },
  },
  boot: {
    reason: 'outcome',
    level: { failed: 'error', stuck: 'error' },
    fields: { outcome: word(...BOOT_OUTCOMES), cause: word(...BOOT_CAUSES), durationMs: count },
  },
  window_gone: {
    reason: 'reason',
    level: { crashed: 'error', killed: 'warn' },
    fields: { reason: word('clean_exit', 'crashed', 'killed') },
  },
  frame_gone: { reason: 'reason', level: 'warn', fields: { reason: word('ended', 'missing') } },
  child_gone: { reason: 'child', level: 'warn', fields: { child: word(...CHILD_KINDS) } },
  window_hang: {
    reason: 'state',
    level: { hung: 'error' },
    fields: { state: word('hung', 'recovered') },
  },
  preload_failed: { reason: 'errorClass', level: 'error', fields: { errorClass } },
  main_fault: {
    reason: 'origin',
    level: 'error',
    fields: { origin: word('uncaughtException', 'unhandledRejection'), errorClass },
  },
  renderer_fault: {
    reason: 'origin',
    level: 'error',
    fields: { origin: word(...FAULT_ORIGINS), errorClass },
  },
  entrypoint_error: {
    reason: 'phase',
    level: 'warn',
    fields: {
      entrypoint: view,
      surface: word(...REPORTED_SURFACES),
      phase: word(...FAULT_PHASES),
      errorClass,
    },
  },
  agent_open: {
    reason: 'outcome',
    level: { failed: 'warn' },
    fields: { outcome: word(...AGENT_LOAD_OUTCOMES), durationMs: count },
  },
  reply_first_render: {
    reason: 'outcome',
    level: { timeout: 'warn' },
    fields: { outcome: word('rendered', 'timeout', 'cancelled', 'failed'), durationMs: count },
  },
  startup: {
    reason: 'outcome',
    level: { partial: 'warn' },
    fields: { outcome: word('complete', 'partial') },
  },
  reply_stream: {
    reason: 'result',
    fields: {
      result: word('completed', 'timeout', 'cancelled', 'failed'),
      streamMs: count,
      stalledMs: count,
      maxGapMs: count,
    },
  },
  process_usage: {
    reason: 'processClass',
    fields: {
      processClass: word(...PROCESS_CLASSES),
      samples: count,
      processes: count,
      rssP50MbBucket: count,
      rssP95MbBucket: count,
      cpuAvgPermilleBucket: count,
      cpuP95PermilleBucket: count,
    },
  },
} as const satisfies Record<string, Signal>;

export type SignalKind = keyof typeof SIGNALS;
export type SkevReliabilitySignal = {
  [Kind in SignalKind]: { kind: Kind; phases?: Phases } & {
    [Name in keyof (typeof SIGNALS)[Kind]['fields']]: (typeof SIGNALS)[Kind]['fields'][Name] extends Field<
      infer Value
    >
      ? Value
      : never;
  };
}[SignalKind];
export type SignalOf<Kind extends SignalKind> = Extract<SkevReliabilitySignal, { kind: Kind }>;

/** How long each leg of the start took. */
export type Phases = Readonly<Partial<Record<(typeof STARTUP_TIMELINE_LEGS)[number], number>>>;
export const PHASE_PREFIX = 'phase_ms_';
export const isPhase = (name: string): name is keyof Phases => isOneOf(STARTUP_TIMELINE_LEGS, name);

export const signalOf = (kind: SignalKind): Signal => SIGNALS[kind];

export function reasonOf(event: SkevReliabilitySignal): string {
  const { reason } = signalOf(event.kind);
  return reason === undefined ? 'none' : String((event as Record<string, unknown>)[reason]);
}

export function levelOf(event: SkevReliabilitySignal): RowLevel {
  const { level = 'info' } = signalOf(event.kind);
  return typeof level === 'string' ? level : (level[reasonOf(event)] ?? 'info');
}
