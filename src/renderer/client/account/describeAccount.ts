import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { initialsOf } from '../../platform/app-kit/avatar/initialsOf.ts';
import type { AuthState } from './auth.ts';
import { text } from './messages.ts';

export interface AccountDisplay {
  name: string;
  /** For where there is no picture. */
  monogram: string;
  avatarDataUrl: string | null;
  isSignedIn: boolean;
  profileReady: boolean;
}

export function describeAccount(
  say: (id: MessageId) => string,
  { status, avatarDataUrl }: Pick<AuthState, 'status' | 'avatarDataUrl'>,
): AccountDisplay {
  if (status.kind !== 'logged-in') {
    const name = say(status.kind === 'logging-in' ? text.signingIn : text.notSignedIn);
    return { name, monogram: '?', avatarDataUrl: null, isSignedIn: false, profileReady: false };
  }
  const { displayName, email, profileReady } = status;
  const name = displayName?.trim() || email || say(text.account);
  return { name, monogram: initialsOf({ name, email }), avatarDataUrl, isSignedIn: true, profileReady };
}
