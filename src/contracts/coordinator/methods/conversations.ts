import { agentId, choice, nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { entry, sessionId } from '../entryArgs.ts';
import { forPerson } from '../methodDeclaration.ts';

/**
 * What is sent meanwhile waits until the answer has come or is given up. The transcript then tells whether the removal
 * has worked.
 */
const removal = forPerson<null>({ timeoutMs: 25_000 });

export const conversationMethods = {
  /** Sets the user's one reaction to the entry, or takes it away if it is this emoji. The entry comes again as updated. */
  reactToMessage: forPerson<null>().args({ ...entry, emoji: nonEmptyText, sessionId }),
  voteFeedback: forPerson<null>().args({
    ...entry,
    action: choice('up', 'down', 'submit', 'revert'),
    categories: rpcOptional(rpcArray(text)),
    comment: rpcOptional(text),
    sessionId,
  }),
  createThreadFromMessage: forPerson<null>().args(entry),
  startFreshConversation: removal.args({ id: agentId, sessionId }),
  rollBackConversation: removal.args({ id: agentId, sessionId }),
  seedConversationName: forPerson<{ outcome: 'seeded' | 'kept' }>({ servedBy: 'box' }).args({
    id: agentId,
    prompt: text,
  }),
};
