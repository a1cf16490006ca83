import { useClient } from '../../../client/useClient.tsx';
import type { ViewedChat } from '../useSteadyAgent.ts';

/** The user's own "Try again", which also wakes a sleeping box. */
export function useRetry({ agent, sessionId }: ViewedChat): () => void {
  const { transcript, roster } = useClient();
  return () => {
    transcript.retry(agent.id, { sessionId });
    if (roster.snapshots.get().loadState === 'failed') roster.retry();
  };
}
