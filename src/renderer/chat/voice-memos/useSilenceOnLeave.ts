import { useEffect } from 'react';
import { useClient } from '../../client/useClient.tsx';

/** Ends what is read aloud here when the conversation leaves the screen. */
export function useSilenceOnLeave(agentId: string, sessionId: string): void {
  const { voiceMemoPlayer } = useClient();
  useEffect(() => () => voiceMemoPlayer.leave({ agentId, sessionId }), [voiceMemoPlayer, agentId, sessionId]);
}
