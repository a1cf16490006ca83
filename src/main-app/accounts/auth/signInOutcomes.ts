import type { Texts } from '../../../foundation/messages/texts.ts';
import { isKeyOf } from '../../../foundation/validate/records.ts';
import type { SignedOutStatus } from '../../../contracts/host/authStatus.ts';
import { messages } from './messages.ts';

/** Administrators search for it, so it reads the same in every language. */
export const POLICY_VIOLATION_TEXT = 'Your organization doesn’t allow this account on this computer.';

const outcomes = {
  'account-refused': messages.accountRefused,
  'claim-needs-startup': messages.claimNeedsStartup,
  'login-did-not-finish': messages.loginDidNotFinish,
  'login-failed': messages.loginFailed,
  'login-unreachable': messages.loginUnreachable,
  'policy-violation': null,
  'refused-credentials-retained': messages.refusedCredentialsRetained,
  'retained-after-failed-logout': messages.retainedAfterFailedLogout,
  'sign-in-expired': messages.signInExpired,
} as const;

/** Why nobody is signed in. */
export type SignInOutcome = keyof typeof outcomes;

function signInOutcomeText(reason: string, texts: Texts): string {
  if (!isKeyOf(outcomes, reason)) return reason;
  const message = outcomes[reason];
  return message ? texts.say(message) : POLICY_VIOLATION_TEXT;
}

export const signedOutBecause = (cause: SignInOutcome, texts: Texts): SignedOutStatus => ({
  kind: 'logged-out',
  cause,
  errorMessage: signInOutcomeText(cause, texts),
});
