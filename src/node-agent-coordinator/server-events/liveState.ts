import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { roomOfSession, taskSessionId } from '../../foundation/model/bots/sessionIds.ts';
import type {
  OrvoBotAgentLiveActivity,
  OrvoBotAgentLiveState,
} from '../../proto/duzaziru/v1/agent_state_pb.js';
import type {
  AgentActivity,
  AgentLiveState,
  GroupTurn,
  SessionLiveState,
} from '../../contracts/coordinator/serverAgentState.ts';

/** What a Bot does in one session, and which tasks that concerns. */
export interface AgentSession {
  live: SessionLiveState;
  awaitingTaskId?: string | undefined;
  workingTaskIds: readonly string[];
}

export const sessionOf = (state: OrvoBotAgentLiveState): AgentSession => ({
  live: mapAgentLiveState(state),
  awaitingTaskId: state.surfaceTaskId,
  workingTaskIds: state.workingTaskIds,
});

function mapAgentLiveState(state: OrvoBotAgentLiveState): SessionLiveState {
  const { isRunning: isRunningTurn, awaiting, lastTurnSettlement: settlement } = state;
  const isRunning = isRunningTurn || state.hasRunningSubagents;
  const currentActivity = isRunning ? activityOf(state.activity) : undefined;
  const activeGroupMemberId = isRunningTurn ? parseAgentId(state.activeGroupMemberId) : null;
  const { boxHandoffRequestId: requestId, boxHandoffInstruction: instruction = '' } = state;
  return {
    isRunning,
    isRunningTurn,
    isComposingMessage: isRunningTurn && state.isComposingMessage,
    isRetrying: isRunningTurn && state.isRetrying,
    ...(currentActivity && { currentActivity }),
    ...(activeGroupMemberId !== null && { activeGroupMemberId }),
    ...(requestId && { boxHandoff: { requestId, instruction } }),
    awaitingUserResponse: awaiting
      ? { tabId: awaiting.tabId, reason: awaiting.reason, since: Number(awaiting.sinceMs) }
      : null,
    ...(settlement &&
      isRunning && { endedTurn: { turnId: settlement.turnId, clientNonce: settlement.clientNonce } }),
    ...(settlement &&
      !isRunning && {
        lastTurnSettlement: {
          turnId: settlement.turnId,
          outcome: settlement.outcome,
          settledAtMs: Number(settlement.settledAtMs),
          clientNonce: settlement.clientNonce,
        },
      }),
  };
}

function activityOf(activity: OrvoBotAgentLiveActivity | undefined): AgentActivity | undefined {
  if (!activity?.kind) return undefined;
  const { kind, tool, detail, target, callId } = activity;
  return {
    kind,
    ...(tool && { tool }),
    ...(detail && { detail }),
    ...(target && { target }),
    ...(callId && { callId }),
  };
}

const idle: SessionLiveState = {
  isRunning: false,
  isRunningTurn: false,
  isComposingMessage: false,
  isRetrying: false,
  awaitingUserResponse: null,
};

/** A Bot's sessions as one state. Sessions of group rooms only add their turns. Null without any session. */
export function aggregateAgentLiveState(sessions: ReadonlyMap<string, AgentSession>): AgentLiveState | null {
  if (sessions.size === 0) return null;
  // The default session has the empty id, and so comes first.
  const inOrder = [...sessions].toSorted(([one], [other]) => (one < other ? -1 : 1));
  const groupTurns = inOrder.flatMap(([sessionId, { live }]) => groupTurnOf(sessionId, live) ?? []);
  const own = inOrder.filter(([sessionId]) => roomOfSession(sessionId) === null);

  const running = own.filter(([, { live }]) => live.isRunning);
  const awaitingSessionIds = own
    .filter(([, { live }]) => live.awaitingUserResponse)
    .map(([parentSessionId, { awaitingTaskId: taskId }]) =>
      taskId ? taskSessionId({ taskId, parentSessionId }) : parentSessionId,
    );
  const workingTaskSessionIds = running
    .filter(([, { live }]) => live.isRunningTurn)
    .flatMap(([parentSessionId, { workingTaskIds }]) =>
      workingTaskIds.map((taskId) => taskSessionId({ taskId, parentSessionId })),
    );
  const lives = own.map(([, { live }]) => live);
  const boxHandoff = lives.find((live) => live.boxHandoff)?.boxHandoff;
  const lastTurnSettlement = lives
    .flatMap((live) => live.lastTurnSettlement ?? [])
    .reduce<SessionLiveState['lastTurnSettlement']>(
      (latest, next) => (latest && latest.settledAtMs >= next.settledAtMs ? latest : next),
      undefined,
    );
  const { lastTurnSettlement: _, boxHandoff: __, ...base } = running[0]?.[1].live ?? idle;
  return {
    ...base,
    isRunningTurn: lives.some((live) => live.isRunningTurn),
    awaitingUserResponse: lives.find((live) => live.awaitingUserResponse)?.awaitingUserResponse ?? null,
    ...(boxHandoff && { boxHandoff }),
    ...(running.length > 0 && { runningSessionIds: running.map(([sessionId]) => sessionId) }),
    ...(awaitingSessionIds.length > 0 && { awaitingSessionIds }),
    ...(workingTaskSessionIds.length > 0 && { workingTaskSessionIds }),
    ...(groupTurns.length > 0 && { groupTurns }),
    ...(lastTurnSettlement && { lastTurnSettlement }),
  };
}

function groupTurnOf(sessionId: string, live: SessionLiveState): GroupTurn | undefined {
  const roomId = roomOfSession(sessionId);
  if (roomId === null || !live.isRunning) return undefined;
  const { isRunningTurn, isComposingMessage, currentActivity } = live;
  return { roomId, isRunningTurn, isComposingMessage, ...(currentActivity && { currentActivity }) };
}
