import type { MessageInitShape } from '@bufbuild/protobuf';
import type {
  OrvoBotAgentClientStateSchema,
  OrvoBotAgentLiveStateSchema,
} from '../../proto/duzaziru/v1/agent_state_pb.js';
import { sumOf } from '../../foundation/sumOf.ts';
import type { Bot } from '../world/bot.ts';

const STALE_AFTER_MS = 60_000;

/** What a Bot does right now. */
export function liveStateOf(bot: Bot): MessageInitShape<typeof OrvoBotAgentLiveStateSchema> {
  const { awaited, lastSettlement } = bot;
  return {
    agentId: bot.id,
    sessionId: bot.owner?.sessionId ?? '',
    isRunning: bot.isRunning,
    isComposingMessage: bot.isComposing,
    isRetrying: bot.isRetrying,
    ...(bot.activity && { activity: bot.activity }),
    ...(bot.speakingMemberId && { activeGroupMemberId: bot.speakingMemberId }),
    ...(awaited?.taskId && { surfaceTaskId: awaited.taskId }),
    workingTaskIds: bot.workingTaskIds,
    updatedAtMs: BigInt(bot.updatedAtMs),
    staleAfterMs: BigInt(STALE_AFTER_MS),
    ...(awaited && { awaiting: { reason: awaited.reason, sinceMs: BigInt(awaited.sinceMs) } }),
    ...(awaited?.handoff && {
      boxHandoffRequestId: awaited.handoff.requestId,
      boxHandoffInstruction: awaited.handoff.instruction,
    }),
    ...(lastSettlement && {
      lastTurnSettlement: { ...lastSettlement, settledAtMs: BigInt(lastSettlement.settledAtMs) },
    }),
  };
}

/** The Bot's state in the user's sidebar. */
export function clientStateOf(bot: Bot): MessageInitShape<typeof OrvoBotAgentClientStateSchema> {
  const { lastMessagePreview: text, lastMessageFiles: files } = bot;
  return {
    agentId: bot.id,
    lastViewedAtMs: BigInt(bot.lastViewedAtMs),
    unreadCount: bot.unreadCount,
    unreadThreadCount: bot.unreadThreadCount,
    lastActivityAtMs: BigInt(bot.lastActivityAtMs),
    ...(bot.newestEntryId && { lastEntryId: bot.newestEntryId }),
    ...(bot.lastMessageId && {
      lastMessageId: bot.lastMessageId,
      ...(bot.lastMessageTaskId && { lastMessageTaskId: bot.lastMessageTaskId }),
      lastMessagePreview: text,
      lastEntryPreview: {
        preview: files
          ? {
              case: 'attachments',
              value: { count: sumOf(files.map(({ count }) => count)), kinds: [...files] },
            }
          : { case: 'text', value: { text } },
      },
    }),
    notificationsEnabled: true,
    notifyOnUpdatesEnabled: bot.notifiesOnUpdates,
    hiddenFromSidebar: bot.isHidden,
    updatedAtMs: BigInt(bot.updatedAtMs),
  };
}
