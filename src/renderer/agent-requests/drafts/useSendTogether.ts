import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { answerEntry, requestContentOf } from '../../chat/answers/answerEntry.ts';
import { useAnswerCards } from '../../chat/answers/useAnswer.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useViewedSessionId } from '../../client/selection/useViewedSessionId.ts';
import { draftModeOf } from '../../client/entries/draftEntry.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { draftPlan, isStillAwaited } from './draftSendFlight.ts';
import { SIGNATURE_REMOVE_GATE } from './email/editedEmail.ts';
import { restoreDraftEdits } from './restoreDraftEdits.ts';

/** Sends those drafts of a batch that wait and need nothing of their own card. */
export function useSendTogether(shown: SendMessageEntry, members: readonly SendMessageEntry[]) {
  const client = useClient();
  const { localAnswers, clock } = client;
  const { agentId } = useTranscriptInteractions();
  const sessionId = useViewedSessionId(agentId);
  const signatureRemovable = useFeatureGate(SIGNATURE_REMOVE_GATE);
  const cardOf = useAnswerCards(shown);
  useStore(localAnswers.revisions);

  const sends = members.flatMap((entry) => {
    const card = cardOf(entry);
    if (
      !card ||
      draftModeOf(entry) !== 'editable' ||
      localAnswers.get('answer-running', card.key)?.kind === 'sending'
    )
      return [];
    const accepted = localAnswers.get('draft-accepted', card.key);
    if (accepted && isStillAwaited(accepted, entry, clock.now())) return [];
    const send = restoreDraftEdits(entry, localAnswers, { agentId, sessionId, signatureRemovable });
    return send ? [{ entry, card, send, accepted }] : [];
  });
  return {
    count: sends.length,
    about: sends.map(({ entry }) => requestContentOf(entry)),
    sendAll() {
      for (const { entry, card, send, accepted } of sends) {
        if (accepted) localAnswers.clear('draft-accepted', card.key);
        void answerEntry(card, draftPlan(entry, client), () => send);
      }
    },
  };
}

/** A draft on another page whose send didn't land. Only that page says why. */
export function useUnsentDraft(shown: SendMessageEntry, members: readonly SendMessageEntry[]) {
  const { localAnswers, clock } = useClient();
  const { agentId } = useTranscriptInteractions();
  useStore(localAnswers.revisions);
  for (const entry of members) {
    const key = { agentId, entryId: entry.id };
    const flight = localAnswers.get('answer-running', key);
    // A draft that was sent again still carries the last failure until the entry moves on.
    const accepted = localAnswers.get('draft-accepted', key);
    if (accepted && isStillAwaited(accepted, entry, clock.now())) continue;
    if (entry === shown || draftModeOf(entry) !== 'editable' || flight?.kind === 'sending') continue;
    const failure = flight?.choice === 'discard' ? undefined : flight;
    if (failure || entry.draftSendRefused === true || entry.draftSendError != null)
      return { entry, mayHaveGone: failure?.cause === 'unknown' };
  }
  return null;
}
