import type { ResyncHooks } from '../box/reconciliation.ts';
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

/** What the store tells telemetry. */
export interface TranscriptReports {
  onWindowRowsHidden?(agentId: string, report: RowsHiddenReport & { harness: 'box' | 'temporal' }): void;
  onOlderPageRead?(report: OlderPageReport): void;
  resyncHooks?: ResyncHooks<string>;
}
