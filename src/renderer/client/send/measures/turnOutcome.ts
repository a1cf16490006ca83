import type { Clock } from '../../../../foundation/clock.ts';
import type { Reports } from '../../telemetry/reports.ts';
import { createOpenMeasures, factsOf, type MeasuredSend, msSinceEnter } from './openMeasures.ts';

export type TurnEnding = Pick<
  Parameters<Reports['reportTurnClientOutcome']>[0],
  | 'outcome'
  | 'errorType'
  | 'errorCode'
  | 'registryCode'
  | 'errorDomain'
  | 'errorRetryable'
  | 'userAction'
  | 'settleBasis'
>;

/** Measures the time from Enter to the end of the turn that the send began. */
export function createTurnOutcomeMeasure({ reports, clock }: { reports: Reports; clock: Clock }) {
  let reconnects = 0;
  const end = (turn: (MeasuredSend & { reconnects: number }) | undefined, ending: TurnEnding) => {
    if (!turn) return;
    const reconnected = turn.reconnects !== reconnects;
    reports.reportTurnClientOutcome({
      ...factsOf(turn),
      ...ending,
      reconnected,
      durationMs: msSinceEnter(clock, turn),
    });
  };
  const open = createOpenMeasures<MeasuredSend & { reconnects: number }>({
    name: 'turn-outcome-measure',
    timeoutMs: 60 * 60_000,
    clock,
    onTimeout: (turn) => end(turn, { outcome: 'abandoned', userAction: 'none', settleBasis: 'client' }),
  });
  return {
    begin(send: MeasuredSend) {
      const { enterEpochMs, attachmentCount, hasMessageText } = send;
      open.begin({ ...send, reconnects });
      reports.reportTurnClientStart({ ...factsOf(send), enterEpochMs, attachmentCount, hasMessageText });
    },
    end: (nonce: string, ending: TurnEnding) => end(open.take(nonce), ending),
    noteReconnect() {
      reconnects++;
    },
    reset: open.reset,
  };
}
