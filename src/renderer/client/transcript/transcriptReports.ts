import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { RowsHiddenReport } from './hiddenRows.ts';
import type { OlderPageTrigger } from './snapshot.ts';
import type { ThreadId } from './transcriptKey.ts';

export interface OlderPageReport extends ThreadId {
  trigger: OlderPageTrigger;
  outcome: 'landed' | 'failed';
  rows: number;
  oldestTimestampMs: number | null;
  isHistoryExhausted: boolean;
}

export type ResyncReport = Omit<
  Extract<ArgsOf<'reportReconciliation'>, { kind: 'replica_resync' }>,
  'kind' | 'replica'
>;

/** What the store tells telemetry. */
export interface TranscriptReports {
  onWindowRowsHidden?(agentId: string, report: RowsHiddenReport & { harness: 'box' | 'temporal' }): void;
  onOlderPageRead?(report: OlderPageReport): void;
  onResyncEnded?(report: ResyncReport): void;
}
