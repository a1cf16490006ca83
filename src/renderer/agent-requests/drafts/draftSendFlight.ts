/**
 * A draft's send or discard, from the press until the entry shows it.
 *
 * It runs as every answer does (`answerEntry`), so it counts once and outlives the card. Unlike other
 * requests, a draft can open again after its send was accepted: the service may fail to deliver it. So an
 * accepted action holds the card only until the entry's state moves on, or until a grace period is over.
 */
import { useEffect } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { type AnswerPlan, outcomeOfCall } from '../../chat/answers/answerEntry.ts';
import { type AnswerState, useAnswer } from '../../chat/answers/useAnswer.ts';
import { useLocalAnswer } from '../../chat/answers/useLocalAnswer.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import type { AcceptedDraftAction, AnswerFlight } from '../../client/answers/answerKinds.ts';
import { draftModeOf } from '../../client/entries/draftEntry.ts';
import type { CoordinatorSource } from '../../client/transport/source.ts';
import { useClient } from '../../client/useClient.tsx';
import { useDeadlineRerender } from '../../platform/timing/useDeadlineRerender.ts';
import type { DraftSend } from './restoreDraftEdits.ts';

const GRACE_MS = 10_000;

export type DraftAction = AcceptedDraftAction['action'];

/** `prepare` may first record an approval on this Mac. */
export type PrepareSend = () => DraftSend | Promise<DraftSend>;
type Wish = 'discard' | PrepareSend;

export interface DraftSendFlight extends Pick<AnswerState, 'shown'> {
  /** The draft waits, nothing is under way, and it is this viewer's to send. */
  canAct: boolean;
  isReadOnly: boolean;
  pendingAction: DraftAction | 'save' | null;
  /** The last action of this window, if it didn't land. */
  failure?: Extract<AnswerFlight, { kind: 'failed' }>;
  /** Tells whether it was accepted. */
  send(prepare: PrepareSend): Promise<boolean>;
  discard(): void;
}

const stateKeyOf = (entry: SendMessageEntry) =>
  JSON.stringify([entry.draftSendState, entry.draftSaveState, entry.draftSendRefused, entry.draftSendError]);

export const isStillAwaited = (
  accepted: AcceptedDraftAction,
  entry: SendMessageEntry,
  nowMs: number,
): boolean => accepted.stateKey === stateKeyOf(entry) && nowMs < accepted.acceptedAtMs + GRACE_MS;

export const draftPlan = (
  entry: SendMessageEntry,
  { source, clock }: { source: Pick<CoordinatorSource, 'sendDraft' | 'discardDraft'>; clock: Clock },
): AnswerPlan<Wish, 'draft-accepted', DraftSend | 'discard'> => ({
  area: `draft-card-${entry.message.type.replace(/-draft$/, '')}`,
  given: 'draft-accepted',
  choiceOf: (wish) => (wish === 'discard' ? wish : 'send'),
  decide: (wish) => (wish === 'discard' ? wish : wish()),
  async send(decision, target) {
    const action = decision === 'discard' ? decision : 'send';
    const call =
      decision === 'discard' ? source.discardDraft(target) : source.sendDraft({ ...target, ...decision });
    const outcome = await outcomeOfCall(call, null);
    if (outcome.kind !== 'landed') return outcome;
    return { kind: 'landed', sent: { action, stateKey: stateKeyOf(entry), acceptedAtMs: clock.now() } };
  },
});

/** `withdraw` takes back what `prepare` did, when the send didn't land. */
export function useDraftSendFlight(
  entry: SendMessageEntry,
  withdraw?: (current: SendMessageEntry | undefined) => Promise<void>,
): DraftSendFlight {
  const client = useClient();
  const { agentId } = useTranscriptInteractions();
  const { answer, phase, canAnswer, choice, sent, shown } = useAnswer(entry, {
    ...draftPlan(entry, client),
    withdraw: async (_, current) => withdraw?.(current),
  });
  const running = useLocalAnswer('answer-running', agentId, entry.id);
  const forgetAccepted = useLocalAnswer('draft-accepted', agentId, entry.id).clear;
  const mode = draftModeOf(entry);

  useDeadlineRerender(sent ? sent.acceptedAtMs + GRACE_MS : null, client.clock);
  const isOver = sent !== undefined && !isStillAwaited(sent, entry, client.clock.now());
  useEffect(() => {
    if (isOver) forgetAccepted();
  }, [isOver, forgetAccepted]);

  const ownAction = sent?.action ?? (phase === 'running' ? (choice === 'discard' ? choice : 'send') : null);
  const canAct = canAnswer && mode === 'editable';
  const act = async (wish: Wish) => canAct && (await answer(wish))?.kind === 'landed';
  return {
    shown,
    canAct,
    isReadOnly: phase === 'open' && !canAnswer,
    pendingAction: ({ editable: ownAction, sending: 'send', saving: 'save', settled: null } as const)[mode],
    failure: running.value?.kind === 'failed' ? running.value : undefined,
    send: act,
    discard: () => void act('discard'),
  };
}
