import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { SignInProblem } from '../../client/integrations/listenerIntegrations.ts';
import { text } from './messages.ts';

const texts: Readonly<Record<SignInProblem, MessageId>> = {
  refused: text.refused,
  failed: text.failed,
  'waits-for-owner': text.waitsForOwner,
};

/** Why a sign-in to a platform has connected nothing. */
export const signInProblemText = (
  problem: SignInProblem,
  displayName: string,
  { say }: Pick<Texts, 'say'>,
): string => say(texts[problem], { displayName });
