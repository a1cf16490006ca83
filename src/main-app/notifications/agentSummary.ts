import type { AgentIdentity, AgentStatusFrame } from '../../contracts/coordinator/agentStatus.ts';
import { taskOfSession } from '../../foundation/model/bots/sessionIds.ts';
import type { EntryPreview } from '../../foundation/model/previews/entryPreview.ts';

/** What matters of a Bot or a group chat for notifications. */
export interface AgentStatusSummary extends AgentIdentity {
  isRunning: boolean;
  /** The open question to the user; all null while there is none. */
  awaitingReason: string | null;
  awaitingReasonCopy: unknown;
  awaitingSince: number | null;
  awaitingTaskId: string | null;
  notifyEnabled: boolean;
  isHiddenFromSidebar: boolean;
  lastMessageId: string | null;
  lastMessageTaskId: string | null;
  lastMessagePreview: string | null;
  lastMessagePreviewSource: EntryPreview | null;
  readAtLatestActivity: boolean;
}

export const isReadAtLatestActivity = ({ client }: AgentStatusFrame): boolean =>
  client?.lastActivityAt !== undefined && (client.lastViewedAt ?? -1) >= client.lastActivityAt;

export function summaryOf(identity: AgentIdentity, frame: AgentStatusFrame): AgentStatusSummary {
  const { live, client } = frame;
  const question = live?.awaitingUserResponse;
  return {
    ...identity,
    isRunning: live?.isRunning ?? false,
    awaitingReason: question?.reason ?? null,
    awaitingReasonCopy: question?.reasonCopy ?? null,
    awaitingSince: question?.since ?? null,
    awaitingTaskId: taskOfSession(live?.awaitingSessionIds?.[0] ?? ''),
    notifyEnabled: client?.notifyOnUpdatesEnabled ?? true,
    isHiddenFromSidebar: client?.isHiddenFromSidebar ?? false,
    lastMessageId: client?.lastMessageId ?? null,
    lastMessageTaskId: client?.lastMessageTaskId ?? null,
    lastMessagePreview: client?.lastMessagePreview ?? null,
    lastMessagePreviewSource: client?.lastMessagePreviewSource ?? null,
    readAtLatestActivity: isReadAtLatestActivity(frame),
  };
}
