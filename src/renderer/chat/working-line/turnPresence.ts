import type { AgentActivity } from '../../../contracts/coordinator/serverAgentState.ts';
import { parentOfSession, taskOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { isAwaitingIn } from '../../client/activity/awaiting.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';

export interface MemberPresence {
  member: AgentRow;
  phase: 'typing' | 'reading' | 'working';
  activity: AgentActivity | null;
}

export interface ChatIndicatorState {
  isRunning: boolean;
  isComposing: boolean;
  isRetrying: boolean;
  activity: AgentActivity | null;
  presence: 'waiting' | 'working' | 'idle' | null;
}

const nobody: readonly AgentRow[] = [];

const isActive = ({ phase }: MemberPresence) => phase !== 'reading';

/** What the members of a group say of their turns in it. Null while none does, as in groups in the box. */
export function memberPresenceOf(
  chat: AgentRow | undefined,
  agentsById: ReadonlyMap<string, AgentRow>,
): MemberPresence[] | null {
  if (!chat?.isGroup) return null;
  const reports = chat.memberIds.flatMap((id): MemberPresence[] => {
    const member = agentsById.get(id);
    const turn = member?.groupTurns?.find(({ roomId }) => roomId === chat.id);
    if (!member || !turn?.isRunningTurn) return [];
    const activity = turn.currentActivity ?? null;
    if (turn.isComposingMessage) return [{ member, phase: 'typing', activity }];
    return [{ member, phase: activity ? 'working' : 'reading', activity }];
  });
  return reports.length > 0 ? reports : null;
}

export function activeGroupMembers(
  chat: AgentRow | undefined,
  agentsById: ReadonlyMap<string, AgentRow>,
  reports: readonly MemberPresence[] | null = null,
): readonly AgentRow[] {
  if (!chat?.isGroup) return nobody;
  if (reports) return reports.filter(isActive).map(({ member }) => member);
  const running = chat.memberIds
    .flatMap((id) => agentsById.get(id) ?? [])
    .filter(({ isRunning }) => isRunning);
  const speaker = chat.isRunning ? agentsById.get(chat.activeGroupMemberId ?? '') : undefined;
  return speaker && !running.includes(speaker) ? [...running, speaker] : running;
}

/**
 * A conversation is said to run while one of its threads works or waits for the user. The main chat is then at work
 * only if a prompt there waits for its answer, or if the Bot does something while its threads only wait.
 */
export function isRunningIn(row: AgentRow, sessionId: string, hasOpenPrompt: boolean): boolean {
  const { runningSessionIds = [], workingTaskSessionIds = [], awaitingSessionIds = [] } = row;
  if (taskOfSession(sessionId) !== null) return workingTaskSessionIds.includes(sessionId);
  const isRunning = runningSessionIds.length > 0 ? runningSessionIds.includes(sessionId) : row.isRunning;
  const isActing = row.isComposingMessage || row.currentActivity != null;
  const isForThread = [...workingTaskSessionIds, ...(isActing ? [] : awaitingSessionIds)].some(
    (key) => key !== sessionId && parentOfSession(key) === sessionId,
  );
  return isRunning && (hasOpenPrompt || !isForThread);
}

export function chatIndicatorState(
  chat: AgentRow | undefined,
  sessionId = '',
  reports: readonly MemberPresence[] | null = null,
  hasOpenPrompt = false,
): ChatIndicatorState {
  const presence = chat ? presenceOf(chat) : null;
  if (reports || !chat) {
    const active = reports?.filter(isActive) ?? [];
    return {
      isRunning: active.length > 0,
      isComposing: active.length > 0 && active.every(({ phase }) => phase === 'typing'),
      isRetrying: false,
      activity: active.length === 1 ? active[0]!.activity : null,
      presence,
    };
  }
  const isRunning = !isAwaitingIn(chat, sessionId) && isRunningIn(chat, sessionId, hasOpenPrompt);
  // The row's details are those of its first running session.
  const leads =
    !chat.runningSessionIds?.length ||
    (isRunning && chat.runningSessionIds[0] === parentOfSession(sessionId));
  return {
    isRunning,
    isComposing: leads && chat.isComposingMessage,
    isRetrying: leads && isRunning && chat.isRetrying === true,
    activity: leads && isRunning ? (chat.currentActivity ?? null) : null,
    presence,
  };
}

function presenceOf({ awaitingUserResponse, isRunning }: AgentRow): ChatIndicatorState['presence'] {
  if (awaitingUserResponse) return 'waiting';
  return isRunning ? 'working' : 'idle';
}
