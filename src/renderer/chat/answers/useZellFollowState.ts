import { answerKeyOf } from '../../client/answers/answerKinds.ts';
import { type OptionalAgentId, useLocalAnswer } from './useLocalAnswer.ts';

/** One state for all of a Bot's cards that suggest this user. */
export function useZellFollowState({ agentId, username }: { agentId: OptionalAgentId; username: string }) {
  const follow = useLocalAnswer('zell-follow', agentId, answerKeyOf('follow', username.toLowerCase()));
  return {
    state: follow.value?.state,
    claim: () => follow.claim({ username, state: 'asked' }),
    release: follow.clear,
    markOpened() {
      const asked = follow.peek();
      if (asked?.state === 'asked') follow.record({ ...asked, state: 'opened' });
    },
  };
}
