import type { Texts } from '../../../../foundation/messages/texts.ts';
import type { OAuthAttempt } from '../../../client/integrations/credentials/credentialsStore.ts';
import { text } from './messages.ts';

/** How logging in at 1Password stands, in words; null while nothing was tried. */
export function attemptText(say: Texts['say'], attempt: OAuthAttempt): string | null {
  if (attempt.kind === 'connecting') return say(text.finishThere);
  return attempt.kind === 'failed' ? (attempt.detail ?? say(text[attempt.code])) : null;
}
