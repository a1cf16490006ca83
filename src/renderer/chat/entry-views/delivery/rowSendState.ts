import type { SendStates } from '../../../client/send/rowSendStates.ts';
import { entriesOfRow, type TranscriptRow } from '../../rows/transcriptRow.ts';

export interface RowSendState {
  isInFlight: boolean;
  isFailed: boolean;
  /** The row ends a send that waits for a connection. */
  queuedNonce?: string;
  isCancelRefused?: boolean;
  undeliveredNonce?: string;
  isResendWithheld: boolean;
  ownedFailedNonce?: string;
  sentWhileOfflineAtMs?: number;
  sendingSinceMs?: number;
  sendingNonce?: string;
  /** The row ends a send that is on its way. */
  pendingNonce?: string;
}

const NO_SEND_STATE: RowSendState = { isInFlight: false, isFailed: false, isResendWithheld: false };

/** The first entry of the row that has a send state decides. */
export function rowSendStateOf(row: TranscriptRow, sendStates: SendStates | undefined): RowSendState {
  if (!sendStates?.size || row.kind === 'widget-prompt' || row.kind === 'text-run') return NO_SEND_STATE;
  const states = entriesOfRow(row).flatMap(({ id }) => sendStates.get(id) ?? []);
  if (states.length === 0) return NO_SEND_STATE;
  const sum = { ...NO_SEND_STATE };
  for (const state of states) {
    if (state.kind !== 'queued') sum.sentWhileOfflineAtMs ??= state.sentWhileOfflineAtMs;
    switch (state.kind) {
      case 'queued':
        sum.isInFlight = true;
        if (state.isActionOwner) sum.queuedNonce ??= state.nonce;
        if (state.isCancelRefused) sum.isCancelRefused = true;
        break;
      case 'pending':
        sum.isInFlight = true;
        if (state.isActionOwner) sum.pendingNonce ??= state.nonce;
        sum.sendingSinceMs ??= state.sendingSinceMs;
        if (state.sendingSinceMs !== undefined) sum.sendingNonce ??= state.nonce;
        break;
      case 'failed':
        sum.isFailed = true;
        if (state.isActionOwner) sum.ownedFailedNonce ??= state.nonce;
        break;
      case 'accepted':
        if (!state.isUndelivered || sum.undeliveredNonce !== undefined) break;
        sum.undeliveredNonce = state.nonce;
        sum.isResendWithheld = state.isResendWithheld === true;
    }
  }
  return sum;
}
