import type { AgentLiveState } from './serverAgentState.ts';

export const IDLE: AgentLiveState = {
  isRunning: false,
  isRunningTurn: false,
  isComposingMessage: false,
  isRetrying: false,
  awaitingUserResponse: null,
};

/**
 * What still holds of a live state when nobody tells of the Bot any more: its question still waits, whatever became of
 * its work.
 */
export const withdrawnLiveState = ({
  awaitingUserResponse,
  awaitingSessionIds,
}: Pick<AgentLiveState, 'awaitingUserResponse' | 'awaitingSessionIds'>): AgentLiveState => ({
  ...IDLE,
  awaitingUserResponse,
  ...(awaitingSessionIds && { awaitingSessionIds }),
});
