import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { AnswerFlight, LocalAnswerKind, LocalAnswerValues } from '../../client/answers/answerKinds.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useTranscriptInteractions } from '../entry-views/pieces/TranscriptInteractions.tsx';
import { useAnswerable } from './answerable.ts';
import {
  type AnswerCard,
  type AnswerOutcome,
  type AnswerPlan,
  answerEntry,
  requestContentOf,
} from './answerEntry.ts';
import { text } from './messages.ts';
import type { Shown } from '../../../foundation/page/pressGuard.ts';
import { useLocalAnswer } from './useLocalAnswer.ts';

export interface AnswerState {
  phase: 'open' | 'running' | 'given';
  /** Whether the request is open, and this viewer may answer it. */
  canAnswer: boolean;
  /** The control whose answer is running, or has failed. */
  choice?: string;
  /** Why the last answer didn't land, in the user's words. */
  note?: string;
  /** Why the last answer didn't land. After `unknown`, it may have arrived all the same. */
  failure?: Extract<AnswerFlight, { kind: 'failed' }>['cause'];
  shown: Shown;
}

export interface Answer<Wish, Sent> extends AnswerState {
  sent?: Sent;
  /** Null when nothing was tried. Never rejects. */
  answer(wish: Wish): Promise<AnswerOutcome<Sent> | null>;
}

const NOTES = {
  changed: text.answerChanged,
  refused: text.answerRefused,
  unknown: text.answerFailed,
  failed: text.answerFailed,
};

/** A card's answer. Once the entry is settled, what the entry itself says takes precedence. */
export function useAnswer<Wish, Given extends LocalAnswerKind, Decision = LocalAnswerValues[Given]>(
  entry: SendMessageEntry,
  plan: AnswerPlan<Wish, Given, Decision>,
): Answer<Wish, LocalAnswerValues[Given]> {
  const say = useTranslate();
  const { agentId, holdEntry } = useTranscriptInteractions();
  const cardOf = useAnswerCards(entry);
  const flight = useLocalAnswer('answer-running', agentId, entry.id).value;
  const sent = useLocalAnswer(plan.given, agentId, entry.id).value;
  const phase = sent !== undefined ? 'given' : flight?.kind === 'sending' ? 'running' : 'open';
  return {
    phase,
    sent,
    shown: { about: requestContentOf(entry) },
    canAnswer: phase === 'open' && cardOf(entry) !== null,
    choice: flight?.choice,
    note: flight?.kind === 'failed' ? flight.text || say(NOTES[flight.cause]) : undefined,
    failure: flight?.kind === 'failed' ? flight.cause : undefined,
    async answer(wish) {
      const card = cardOf(entry);
      if (!card) return null;
      holdEntry?.(entry.id, 'unless-pinned');
      return answerEntry(card, plan, wish);
    },
  };
}

/** What `answerEntry` needs, for the entry or another of its batch. Null when it isn't this viewer's to answer. */
export function useAnswerCards(entry: SendMessageEntry): (member: SendMessageEntry) => AnswerCard | null {
  const say = useTranslate();
  const showToast = useShowToast();
  const { localAnswers, transcript, accountScope } = useClient();
  const { agentId, sessionId } = useTranscriptInteractions();
  const answerable = useAnswerable(entry);
  return (shown) => {
    if (answerable.kind !== 'yes') return null;
    const { id: entryId } = shown;
    const target = { agentId: answerable.agentId, entryId };
    const account = accountScope();
    return {
      answers: localAnswers,
      key: { agentId, entryId },
      shown,
      target: answerable.sessionId ? { ...target, sessionId: answerable.sessionId } : target,
      reread: () => transcript.rereadEntry(agentId, entryId, { sessionId }),
      currentEntry() {
        const { entries } = transcript.snapshotsFor(agentId, { sessionId }).get();
        const current = entries.findLast(({ id }) => id === entryId);
        return current?.kind === 'send-message' ? current : undefined;
      },
      isSameAccount: () => !account.aborted,
      tellTooLate: () => showToast({ kind: 'error', text: say(text.answerTooLate) }),
      report: (error, area) => captureError(error, { area }),
    };
  };
}
