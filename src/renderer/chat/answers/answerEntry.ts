/**
 * Every request card is answered in this order: decide, act on this computer, tell the Bot last.
 *
 * An entry is open, being answered (`sending`), or answered (the plan's `given` kind holds what was sent). All three
 * live in the local answers, so they survive the card's unmounting, and the transcript clears them when the entry
 * settles. Only an open entry takes an answer. One that doesn't land leaves the entry open with a note, but only after
 * the entry was read again: it may have been settled all the same. Nothing is sent if the request has changed since it
 * was pressed. An answer belongs to one account: once another is signed in, nothing more is sent or taken back.
 */
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { CardAnswer, PermissionAnswer } from '../../../contracts/coordinator/methods/requests.ts';
import { SERVER_REFUSED } from '../../../contracts/coordinator/serverReadReply.ts';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type {
  AnswerFlight,
  AnswerKey,
  LocalAnswerKind,
  LocalAnswerValues,
} from '../../client/answers/answerKinds.ts';
import type { LocalAnswersStore } from '../../client/answers/localAnswers.ts';
import { isSettledEntry } from '../../client/answers/settledEntries.ts';
import { failureCodes } from '../../client/transport/failureCodes.ts';
import { isUnanswered, isUnconnected, wasNeverSent } from '../../client/transport/failures.ts';

export type AnswerOutcome<Sent> =
  /** Shown until the transcript's own fields arrive. */
  | { kind: 'landed'; sent: Sent }
  /** No answer was given: nothing is recorded, and the card stays open. */
  | { kind: 'skipped' }
  /** The request says something else than it did at the press, so nothing was sent. */
  | { kind: 'changed' }
  /** Not reported. `text` is for the user, and may be empty. `isStale`: the request waits no more. */
  | { kind: 'refused'; text: string; isStale?: boolean }
  /** No reply came, so the answer may have arrived. */
  | { kind: 'unknown' }
  /** Reported under the plan's area. */
  | { kind: 'failed'; error: unknown };

/** Where an answer goes, in the form that the coordinator's methods take. */
export interface AnswerTarget {
  agentId: string;
  entryId: string;
  sessionId?: string;
}

/** Wish and decision may hold secrets: only the name of the choice, and what `send` calls sent, are kept. */
export interface AnswerPlan<Wish, Given extends LocalAnswerKind, Decision = LocalAnswerValues[Given]> {
  area: string;
  /** The kind of local answer that holds what was sent. */
  given: Given;
  /** Names the control that was pressed. A wish that is a fixed word can name itself. */
  choiceOf?(wish: Wish): string;
  /** The side effects. One that fails should make the answer weaker; a throw fails it. */
  decide(wish: Wish, card: Pick<AnswerCard, 'isSameAccount' | 'currentEntry'>): Decision | Promise<Decision>;
  /** The one call that tells the Bot. */
  send(decision: Decision, target: AnswerTarget): Promise<AnswerOutcome<LocalAnswerValues[Given]>>;
  /**
   * Takes side effects back when no reply said that the answer landed. `entry` is as it is now: the answer may
   * have landed all the same, or another window's may have.
   */
  withdraw?(decision: Decision, entry: SendMessageEntry | undefined): Promise<void>;
  /** What counts as sent when the request waits no more. Without it, the card stays open with a note. */
  whenStale?: LocalAnswerValues[Given];
}

export interface AnswerCard {
  answers: LocalAnswersStore;
  /** The entry as it is shown, which in a group chat isn't where the answer goes. */
  key: AnswerKey;
  target: AnswerTarget;
  /** The entry as it was drawn when the user answered. Undefined for a question without one. */
  shown: SendMessageEntry | undefined;
  reread(): Promise<void>;
  /** The entry as it is now, also when the card has unmounted or another chat is open. */
  currentEntry(): SendMessageEntry | undefined;
  isSameAccount(): boolean;
  /** The card is about to settle on something other than this answer, and can't keep a note. */
  tellTooLate(): void;
  report(error: unknown, area: string): void;
}

/** Null when the entry is being answered, or was: a second press sends nothing. Never rejects. */
export async function answerEntry<Wish, Given extends LocalAnswerKind, Decision>(
  card: AnswerCard,
  plan: AnswerPlan<Wish, Given, Decision>,
  wish: Wish,
): Promise<AnswerOutcome<LocalAnswerValues[Given]> | null> {
  const { answers, key } = card;
  if (answers.get('answer-running', key)?.kind === 'sending') return null;
  if (answers.get(plan.given, key) !== undefined) return null;
  const flight: AnswerFlight = { kind: 'sending', choice: plan.choiceOf?.(wish) };
  answers.record('answer-running', key, flight);

  const outcome = await deliver(card, plan, wish);
  if (outcome.kind === 'failed') card.report(outcome.error, plan.area);
  // The entry has settled meanwhile, or the account has changed.
  if (answers.get('answer-running', key) !== flight) return outcome;

  if (outcome.kind === 'landed') answers.record(plan.given, key, outcome.sent);
  if (outcome.kind === 'landed' || outcome.kind === 'skipped') answers.clear('answer-running', key);
  else {
    const text = outcome.kind === 'refused' ? outcome.text : undefined;
    answers.record('answer-running', key, {
      kind: 'failed',
      choice: flight.choice,
      cause: outcome.kind,
      text,
    });
  }
  return outcome;
}

async function deliver<Wish, Given extends LocalAnswerKind, Decision>(
  card: AnswerCard,
  plan: AnswerPlan<Wish, Given, Decision>,
  wish: Wish,
): Promise<AnswerOutcome<LocalAnswerValues[Given]>> {
  const failed = (error: unknown) => ({ kind: 'failed', error }) as const;
  const report = (error: unknown) => card.report(error, plan.area);
  try {
    const decision = await plan.decide(wish, card);
    if (!card.isSameAccount()) return { kind: 'skipped' };
    const outcome = hasChanged(card)
      ? ({ kind: 'changed' } as const)
      : await plan.send(decision, card.target).catch(failed);
    if (outcome.kind === 'landed') return outcome;
    if (outcome.kind === 'unknown' || outcome.kind === 'refused') await card.reread().catch(report);
    if (!card.isSameAccount()) return outcome;
    await plan.withdraw?.(decision, card.currentEntry()).catch(report);
    if (outcome.kind !== 'refused' || !outcome.isStale) return outcome;
    card.tellTooLate();
    return plan.whenStale === undefined ? outcome : { kind: 'landed', sent: plan.whenStale };
  } catch (error) {
    return failed(error);
  }
}

/** All that the user answers for. A draft's files, signature and place stand beside its message. */
export const requestContentOf = ({ message, draftRoute, draftRouteVerified }: SendMessageEntry): unknown => [
  message,
  draftRoute,
  draftRouteVerified,
];

/** A request that was answered elsewhere doesn't count as changed: the reply to this answer says so. */
function hasChanged({ shown, currentEntry }: AnswerCard): boolean {
  const now = currentEntry();
  return (
    shown !== undefined &&
    now !== undefined &&
    !isSettledEntry(now) &&
    !structuralEquals(requestContentOf(now), requestContentOf(shown))
  );
}

const STALE_CODES: readonly string[] = ['card/stale', failureCodes.reviewStale];

/** What a call's reply or failure says about the answer that it carried. */
export async function outcomeOfCall<Sent>(
  call: Promise<CardAnswer | PermissionAnswer>,
  sent: Sent,
): Promise<AnswerOutcome<Sent>> {
  try {
    const reply = await call;
    if ('accepted' in reply ? reply.accepted : reply.dispatched) return { kind: 'landed', sent };
    const { failureCode = '', message = '' } = reply.refusal ?? {};
    return { kind: 'refused', text: message, isStale: STALE_CODES.includes(failureCode) };
  } catch (error) {
    return outcomeOfFailure(error);
  }
}

/** For a call that carries secrets. A failure's message may quote them, so only its code is reported. */
export async function outcomeOfSecretCall<Sent>(
  call: Promise<CardAnswer>,
  sent: Sent,
): Promise<AnswerOutcome<Sent>> {
  const outcome = await outcomeOfCall(call, sent);
  if (outcome.kind !== 'failed') return outcome;
  const { error } = outcome;
  const bare = error instanceof ClientError ? new ClientError(error.failure) : new Error(errorLogTag(error));
  return { kind: 'failed', error: bare };
}

export function outcomeOfFailure(error: unknown): AnswerOutcome<never> {
  if (!(error instanceof ClientError) || wasNeverSent(error)) return { kind: 'failed', error };
  const { code } = error.failure;
  if (STALE_CODES.includes(code)) return { kind: 'refused', text: '', isStale: true };
  if (code === SERVER_REFUSED) return { kind: 'refused', text: error.message };
  return isUnanswered(error) && !isUnconnected(error) ? { kind: 'unknown' } : { kind: 'failed', error };
}
