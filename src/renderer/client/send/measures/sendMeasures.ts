import type { Clock } from '../../../../foundation/clock.ts';
import type { ClientFailure } from '../../../../foundation/resources/clientFailure.ts';
import { combineLifecycles } from '../../lifecycle.ts';
import type { RootPorts } from '../../rootPorts.ts';
import type { Reports } from '../../telemetry/reports.ts';
import type { FilesCommit, MeasuredSend } from './openMeasures.ts';
import { createRenderStreamMeasure } from './renderStream.ts';
import { createSendAckMeasure } from './sendAck.ts';
import { createSendLatencyMeasure } from './sendLatency.ts';
import { createTurnOutcomeMeasure, type TurnEnding } from './turnOutcome.ts';
import type { SendJournalOptions } from '../outbox.ts';

/** The times from a send to its acceptance, to the end of its turn, and to the answer's text. */
export interface SendMeasures {
  sendAck: { begin(send: MeasuredSend): void };
  sendLatency: { begin(send: MeasuredSend): void };
  turnOutcome: { begin(send: MeasuredSend): void };
  renderStream: { begin(send: MeasuredSend): void; cancel(nonce: string): void };
}

export interface SendMeasuresDeps {
  reports: Reports;
  clock: Clock;
  isOffline(): boolean;
}

function endingOfTurn(outcome: string): TurnEnding {
  if (outcome === 'failed')
    return { outcome: 'error', errorType: 'turn', userAction: 'none', settleBasis: 'host' };
  if (outcome === 'interrupted') return { outcome: 'stopped', userAction: 'stopped', settleBasis: 'host' };
  return { outcome: 'success', userAction: 'none', settleBasis: 'host' };
}

/** Codes are such as `send/too-long`: the part of the app before what went wrong. */
const errorOf = ({ code, retry }: ClientFailure) => ({
  errorCode: code.replaceAll(/[^\w.-]/g, '.').slice(0, 64),
  errorDomain: code
    .split('/', 1)[0]!
    .replaceAll(/[^\w.-]/g, '.')
    .slice(0, 64),
  errorRetryable: retry !== null,
});

export function createSendMeasures(deps: SendMeasuresDeps) {
  const sendAck = createSendAckMeasure(deps);
  const sendLatency = createSendLatencyMeasure(deps);
  const turnOutcome = createTurnOutcomeMeasure(deps);
  const renderStream = createRenderStreamMeasure(deps);
  const measures: SendMeasures = { sendAck, sendLatency, turnOutcome, renderStream };

  const onResolved: SendJournalOptions['onResolved'] = (resolved) => {
    const { nonce } = resolved;
    if (resolved.outcome === 'accepted') {
      sendLatency.end(nonce);
      return sendAck.end(nonce, 'ok');
    }
    sendLatency.cancel(nonce);
    renderStream.cancel(nonce);
    if (resolved.outcome === 'failed') {
      sendAck.end(nonce, 'failed');
      turnOutcome.end(nonce, {
        outcome: 'error',
        errorType: 'send',
        ...errorOf(resolved.failure),
        registryCode: resolved.registryCode,
        userAction: 'none',
        settleBasis: 'client',
      });
    } else {
      sendAck.cancel(nonce);
      turnOutcome.end(nonce, { outcome: 'superseded', userAction: 'stopped', settleBasis: 'client' });
    }
  };
  const entriesFeed: RootPorts['entriesFeed'] = {
    onAppended: ({ agentId, entry, arrival }) => arrival && renderStream.noteEntry(agentId, entry),
    onUpdated: ({ agentId, after }) => renderStream.noteEntry(agentId, after),
  };
  const rosterEntries: RootPorts['rosterEntries'] = {
    onRowsAccepted({ next }) {
      for (const { lastTurnSettlement: turn } of next) {
        if (!turn) continue;
        renderStream.complete(turn.clientNonce, { hasFailed: turn.outcome === 'failed' });
        turnOutcome.end(turn.clientNonce, endingOfTurn(turn.outcome));
      }
    },
  };
  const onFilesCommitted = (commit: FilesCommit) => {
    sendLatency.noteCommit(commit);
    sendAck.noteCommit(commit);
  };
  const parts = [sendAck, sendLatency, turnOutcome, renderStream].map((part) => ({
    ...part,
    dispose: part.reset,
  }));
  return {
    measures,
    onResolved,
    onFilesCommitted,
    ports: { entriesFeed, rosterEntries },
    lifecycle: combineLifecycles(...parts),
  };
}
