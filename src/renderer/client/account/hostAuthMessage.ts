import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { edgeCodes } from '../../../foundation/edge/edgeCallFailure.ts';
import type { AuthProblem } from './auth.ts';
import { text } from './messages.ts';

/** The host words its own refusals, in the user's language. */
export function hostAuthMessage(problem: AuthProblem, say: (id: MessageId) => string): string {
  const { message } = problem;
  const isWorded = problem.kind === 'outcome' || problem.failure.code === edgeCodes.handlerFault;
  return (isWorded && message) || say(text.signInFailed);
}
