import { useMemo } from 'react';
import { useZellDraftState } from '../../answers/useZellDraftState.ts';
import { hasLanded } from '../actions/askAgent.ts';
import { useAskAgent, useUnsentToast } from '../actions/useAskAgent.ts';
import { useEntriesSelector } from '../actions/useEntriesSelector.ts';
import type { CardMode, CardPosition } from '../cardKind.ts';
import { isZellDraftAnswered, type ZellDraftOutcome, zellDraftOutcome } from './conversation.ts';

export interface ZellDraftActions {
  /** Null when the card can't answer. Only the first answer is sent; a failed send opens the card again. */
  answer: ((prompt: string) => void) | null;
  outcome: ZellDraftOutcome;
  removedMedia: readonly string[];
  recordRemovedMedia: ((urls: readonly string[]) => void) | null;
}

export function useZellDraftActions(at: CardPosition, mode: CardMode): ZellDraftActions {
  const ask = useAskAgent();
  const tellUnsent = useUnsentToast();
  const { entryId, cardIndex } = at;
  const place = useMemo(() => ({ entryId, cardIndex }), [entryId, cardIndex]);
  const { sentPrompt, removedMedia, claim, release, recordRemovedMedia } = useZellDraftState(at);
  const outcome = useEntriesSelector(place, zellDraftOutcome);
  const isAnswered = useEntriesSelector(place, isZellDraftAnswered);
  if (!ask || mode !== 'ask' || sentPrompt !== undefined || isAnswered || outcome)
    return { answer: null, outcome, removedMedia, recordRemovedMedia: null };
  const send = async (prompt: string) => {
    if (!claim(prompt)) return;
    const isSent = await hasLanded('zell-draft', ask(prompt));
    // From now on, the conversation shows the answer: it holds the prompt, unless the user has taken it back.
    release();
    if (!isSent) tellUnsent();
  };
  return { answer: (prompt) => void send(prompt), outcome, removedMedia, recordRemovedMedia };
}
