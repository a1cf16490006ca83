import type { EntrypointErrorEvent } from '../faultReports.ts';
import type { LoaderOutcome, RunContext } from './entrypointHandlers.ts';

export type TimingDetail =
  | { kind: 'settle'; entrypointId: string; chunk: string; cached: boolean }
  | {
      kind: 'preload';
      entrypointId: string;
      cause: RunContext['cause'];
      outcome: 'returned' | 'resolved' | 'rejected' | 'threw';
    }
  | { kind: 'loader'; entrypointId: string; cause: RunContext['cause']; outcome: LoaderOutcome['kind'] }
  | {
      kind: 'entrypoint-error';
      entrypointId: string;
      surface: string;
      phase: EntrypointErrorEvent['phase'];
      source: string | null;
    };

/** Takes times on a page whose rendering is being traced. */
export interface TimingMeasures {
  readonly active: boolean;
  now(): number;
  record(measure: { startMs: number; durationMs: number; detail: TimingDetail }): void;
}
