import { useMemo, useState } from 'react';
import type { TravelersDraft } from '../../../../client/answers/answerKinds.ts';
import { realClock } from '../../../../../foundation/clock.ts';
import { useTranslate } from '../../../../platform/messages/useTranslate.ts';
import { useLocalAnswer } from '../../../answers/useLocalAnswer.ts';
import { useLocalAnswerClaim } from '../../../answers/useLocalAnswerClaim.ts';
import { useEntriesSelector } from '../../actions/useEntriesSelector.ts';
import { useTravelCardActions } from '../../actions/useTravelCardActions.ts';
import type { ResultCardProps } from '../../cardKind.ts';
import { cardAnswerKeyOf } from '../../cardAnswerKey.ts';
import { hasNewerFlightOrder, travelersReplyIn } from './laterEntries.ts';
import { text } from './messages.ts';
import { draftOfReply, emptyDraftOf, issuesOf, travelersReplyTextOf } from './travelersDraft.ts';

export function useTravelersForm({ card, at }: ResultCardProps<'flight_travelers'>) {
  const say = useTranslate();
  const { agentId, entryId } = at;
  const { offerId } = card;
  const { book } = useTravelCardActions(entryId);
  const asked = useMemo(() => ({ entryId, offerId }), [entryId, offerId]);
  const reply = useEntriesSelector(asked, travelersReplyIn);
  const isOvertaken = useEntriesSelector(asked, hasNewerFlightOrder);
  const kept = useLocalAnswer('flight-travelers-draft', agentId, cardAnswerKeyOf(at));
  const { sentOfferId, claim, release } = useLocalAnswerClaim({ agentId, entryId: cardAnswerKeyOf(at) });
  const [hasFailed, setHasFailed] = useState(false);

  const typedNow = () => kept.peek() ?? emptyDraftOf(card);
  const change = (changed: (draft: TravelersDraft) => Partial<TravelersDraft>) =>
    kept.record({ ...typedNow(), ...changed(typedNow()) });
  const draft = reply ? draftOfReply(reply) : typedNow();
  const issues = issuesOf(card, draft, realClock.now());

  function stateOf() {
    if (reply || sentOfferId) return 'sent';
    if (isOvertaken) return 'closed';
    return book?.kind === 'agent' ? 'open' : 'notYours';
  }

  async function send(ask: (prompt: string, shownText: string) => Promise<boolean>) {
    if (!claim(offerId)) return;
    const hasLanded = await ask(travelersReplyTextOf(card, typedNow()), say(text.shownText));
    setHasFailed(!hasLanded);
    // From here on, the prompt in the conversation shows the answer, and can still be cancelled while it waits to be
    // sent.
    release();
  }

  return {
    state: stateOf(),
    draft,
    hasFailed,
    change,
    shownIssues: new Map([...issues].filter(([key]) => draft.shownIssues.includes(key))),
    /** Gives false when a field must be mended first. */
    submit(): boolean {
      if (stateOf() !== 'open' || book?.kind !== 'agent') return true;
      if (issues.size > 0) change(() => ({ shownIssues: [...issues.keys()] }));
      else void send(book.send);
      return issues.size === 0;
    },
  } as const;
}
