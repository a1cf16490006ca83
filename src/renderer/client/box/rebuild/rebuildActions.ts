import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { RebuildKind } from './lockState.ts';
import { text } from './messages.ts';
import type { UpdateRefusal } from './updateRefusals.ts';

export interface RebuildActions {
  pendingKind: RebuildKind | null;
  /** The last action runs, but can't be followed. Nothing else starts until its lock has ended. */
  isBlocked: boolean;
  resetOperationId: string | null;
  error: MessageId | null;
  updateRefusal: UpdateRefusal | null;
  failure: { episodeId: string; kind: RebuildKind } | null;
  canUpdate: boolean;
  canReset: boolean;
  canRecover: boolean;
}

export const NO_ACTIONS: RebuildActions = {
  pendingKind: null,
  isBlocked: false,
  resetOperationId: null,
  error: null,
  updateRefusal: null,
  failure: null,
  canUpdate: false,
  canReset: true,
  canRecover: true,
};

export type RebuildOutcome =
  | { status: 'completed' | 'started-untrackable' }
  | { status: 'not-started' | 'refused'; reason: string; message: MessageId }
  | { status: 'failed'; message: MessageId };

const HOST_REFUSALS: Readonly<Record<string, MessageId>> = {
  'in-progress': text.singleFlight,
  'rate-limited': text.rateLimited,
  'store-not-durable': text.storeNotDurable,
};

export const refusalOf = (kind: RebuildKind, reason: string) => ({
  status: 'refused' as const,
  reason,
  message: HOST_REFUSALS[reason] ?? (kind === 'update' ? text.updateRefused : text.rebuildRefused),
});
