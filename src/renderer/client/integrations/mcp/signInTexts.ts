import { joinPhrasePieces } from '../../../../foundation/messages/joinPhrasePieces.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { text } from './messages.ts';
import type { SignInHandoffEntry } from './signInHandoff.ts';

type SignIn = Pick<SignInHandoffEntry, 'status'> & Partial<SignInHandoffEntry>;

const ends = {
  timedOut: text.signInTimedOut,
  interrupted: text.signInInterrupted,
  openFailed: text.signInOpenFailed,
};

/** How a sign-in stands, and what is left to do. The same words serve wherever it is shown. */
export function signInText(
  { status, stillSigningIn, adminBlock }: SignIn,
  { say }: Pick<Texts, 'say'>,
): string {
  if (status === 'waiting') return say(stillSigningIn ? text.signInStillWaiting : text.signInWaiting);
  if (status === 'failed') return say(adminBlock ? text.signInBlocked : text.signInFailed);
  return say(ends[status]);
}

/** The same with what else is known, where there is one line for all of it. */
export function signInLine(signIn: SignIn, texts: Pick<Texts, 'say' | 'locale'>): string {
  const { status, adminBlock, failureDetail, portConflictDetail } = signIn;
  if (status === 'failed' && failureDetail && !adminBlock) return failureDetail;
  const words = signInText(signIn, texts);
  return joinPhrasePieces(texts.locale, [words, status === 'waiting' && portConflictDetail]);
}
