import type { Texts } from '../../../foundation/messages/texts.ts';
import type { SignedOutStatus } from '../../../contracts/host/authStatus.ts';
import { messages } from './messages.ts';

/** Administrators search for it, so it reads the same in every language. */
export const POLICY_VIOLATION_TEXT = 'Your organization doesn’t allow this account on this computer.';

const causes = {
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
export type SignedOutCause = keyof typeof causes;

export const signedOutBecause = (cause: SignedOutCause, texts: Texts): SignedOutStatus => ({
  kind: 'logged-out',
  cause,
  errorMessage: causes[cause] ? texts.say(causes[cause]) : POLICY_VIOLATION_TEXT,
});
