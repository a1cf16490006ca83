import {
  type GatewayEvent,
  type OrderedStamp,
  rosterReplicaKey,
  transcriptReplicaKeyOf,
} from '../../contracts/coordinator/gatewayWire.ts';
import { taskSessionId } from '../../foundation/model/bots/sessionIds.ts';
import type { LastEntry } from '../../foundation/model/previews/entryPreview.ts';
import { sumOf } from '../../foundation/sumOf.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { Bot } from '../world/bot.ts';
import type { Transcript, TranscriptChange } from '../world/transcript.ts';
import { isOwnBot } from '../world/bot.ts';

/** Names one run of the gateway. Every epoch begins with it, so none comes back after a restart. */
export type RunId = string;

function lastEntryOf({ lastMessagePreview: text, lastMessageFiles: files }: Bot): LastEntry | null {
  if (text === '') return null;
  return files
    ? { kind: 'attachment', count: sumOf(files.map(({ count }) => count)), kinds: files }
    : { kind: 'text', text };
}

export function botRow(bot: Bot, { activeId, run }: { activeId: string; run: RunId }) {
  const { awaited, lastSettlement, workingTaskIds } = bot;
  const idOfThread = (taskId: string) => taskSessionId({ taskId, parentSessionId: '' });
  return {
    id: bot.id,
    name: bot.name,
    ...(bot.namedBy && { namedBy: bot.namedBy }),
    description: bot.description,
    title: bot.title,
    avatarShape: bot.avatarShape,
    avatarColor: bot.avatarColor,
    avatarDataUrl: bot.picture?.dataUrl ?? null,
    avatarVersion: bot.picture?.version ?? null,
    ...bot.voice,
    createdAt: bot.createdAtMs,
    updatedAt: bot.updatedAtMs,
    path: `/agents/${bot.id}`,
    isActive: bot.id === activeId,
    isRunning: bot.isRunning,
    isRunningTurn: bot.isRunning,
    isComposingMessage: bot.isComposing,
    isRetrying: bot.isRetrying,
    ...(bot.activity && { currentActivity: bot.activity }),
    ...(bot.speakingMemberId && { activeGroupMemberId: bot.speakingMemberId }),
    ...(awaited?.taskId && { awaitingSessionIds: [idOfThread(awaited.taskId)] }),
    ...(workingTaskIds.length > 0 && { workingTaskSessionIds: workingTaskIds.map(idOfThread) }),
    hasUnread: bot.unreadCount > 0,
    unreadCount: bot.unreadCount,
    unreadThreadCount: bot.unreadThreadCount,
    lastViewedAt: bot.lastViewedAtMs,
    lastActivityAt: bot.lastActivityAtMs,
    lastEntry: lastEntryOf(bot),
    lastMessageId: bot.lastMessageId,
    ...(bot.lastMessageTaskId && { lastMessageTaskId: bot.lastMessageTaskId }),
    newestEntryId: bot.newestEntryId,
    awaitingUserResponse: awaited && { tabId: '', reason: awaited.reason, since: awaited.sinceMs },
    ...(lastSettlement && { lastTurnSettlement: lastSettlement }),
    notificationsEnabled: true,
    notifyOnUpdatesEnabled: bot.notifiesOnUpdates,
    isHiddenFromSidebar: bot.isHidden,
    draftingDisabled: bot.isDraftingDisabled,
    origin: bot.origin,
    ...(bot.purpose && { purpose: bot.purpose }),
    isGroup: bot.memberIds !== null,
    memberIds: bot.memberIds ?? [],
    // Tells the coordinator whose transcripts it has to read from the backend.
    ...(bot.runsOn === 'server' && { harness: 'temporal' }),
    snapshotEpoch: rosterEpoch(run),
  };
}

const rosterEpoch = (run: RunId) => `g${run}`;

const rosterStamp = (run: RunId, sequence: number): OrderedStamp => ({
  replicaKey: rosterReplicaKey,
  epoch: rosterEpoch(run),
  sequence,
});

export function rosterEvent({ bots }: CloudAccount, run: RunId, sequence: number): GatewayEvent {
  const activeId = bots.activeId();
  return {
    channel: 'agents',
    payload: {
      agents: bots
        .all()
        .filter(isOwnBot)
        .map((bot) => botRow(bot, { activeId, run })),
      activeAgentId: activeId,
      ordered: rosterStamp(run, sequence),
      coverage: { kind: 'complete-roster' },
    },
  };
}

export function botEvent(account: CloudAccount, bot: Bot, run: RunId, sequence: number): GatewayEvent {
  // The Bot last opened, not the one that changed: the app selects it.
  const activeId = account.bots.activeId();
  return {
    channel: 'agent-upserted',
    payload: {
      agent: botRow(bot, { activeId, run }),
      activeAgentId: activeId,
      ordered: rosterStamp(run, sequence),
    },
  };
}

/** The transcript's position in its replica; the current one unless `at` names another. */
export function transcriptStamp(
  { record }: Transcript,
  run: RunId,
  at: { generation?: number; version?: number } = {},
): OrderedStamp {
  return {
    replicaKey: transcriptReplicaKeyOf(record),
    epoch: `t${run}.${at.generation ?? record.generation}`,
    sequence: at.version ?? record.version,
  };
}

export function transcriptEvents(
  transcript: Transcript,
  change: TranscriptChange,
  run: RunId,
): GatewayEvent[] {
  const { agentId, sessionId, generation } = transcript.record;
  const { version } = change;
  const event = (payload: object): GatewayEvent => ({
    channel: 'transcript',
    payload: { agentId, sessionId, ordered: transcriptStamp(transcript, run, { version }), ...payload },
  });
  switch (change.kind) {
    case 'appended':
    case 'updated':
      return [event({ type: change.kind, entry: change.entry })];
    case 'removed':
      return [event({ type: 'removed', id: change.id, seq: change.seq })];
    case 'cleared':
      return [
        event({
          type: 'cleared',
          ordered: transcriptStamp(transcript, run, { generation: generation - 1, version }),
        }),
        event({
          type: 'snapshot',
          activeAgentId: agentId,
          entries: [],
          ordered: transcriptStamp(transcript, run),
          coverage: {
            kind: 'transcript-live-range',
            fromSequence: 1,
            throughSequence: transcript.record.version,
          },
        }),
      ];
  }
}
