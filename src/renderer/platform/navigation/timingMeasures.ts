import type { EdgeCallDetail } from '../../../foundation/edge/edgeBridge.ts';
import type { EntrypointErrorEvent } from '../faultReports.ts';
import type { LoaderOutcome, RunContext } from './entrypointHandlers.ts';

/** What asks whether a view can be shown. `facts` means that something that decides it has changed. */
export type AvailabilityCause = 'open' | 'prepare' | 'facts' | 'history';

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
    }
  /** `paths` counts the view and those that it lies in, `policies` those that were asked. */
  | { kind: 'availability'; cause: AvailabilityCause; paths: number; policies: number }
  /** The window hears what it shows now. */
  | { kind: 'publish' }
  /** A call to the host. */
  | EdgeCallDetail;

/** Takes times on a page whose rendering is being traced. */
export interface TimingMeasures {
  readonly active: boolean;
  now(): number;
  record(measure: { startMs: number; durationMs: number; detail: TimingDetail }): void;
}
