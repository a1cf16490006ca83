import type { GroupChatLog } from '../../../contracts/host/texting.ts';
import type { Handle } from '../../../foundation/clock.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { failureCodes } from '../transport/failureCodes.ts';

interface GroupChatLogDeps extends Pick<ModuleDeps, 'clock'> {
  desktop: Pick<ModuleDeps['desktop'], 'getOrvoBotMessagingGroupChatLog' | 'leaveOrvoBotMessagingGroup'>;
}

/** Longer than the backend takes to notice. After that, the Bot may have been taken back into the chat. */
const GONE_FOR_MS = 10 * 60_000;

/** The phone's group chats that Bots take part in. A log is polled while it is watched. */
export function createGroupChatLogStore({ desktop, clock }: GroupChatLogDeps) {
  /** Until when a Bot counts as gone. The backend goes on showing a chat for a while after its Bot has left. */
  const left = new Map<string, number>();
  const hasLeft = (agentId: string) => clock.monotonicNow() < (left.get(agentId) ?? 0);
  const logs = createKeyedResource({
    name: 'messaging-group-chat-log',
    lifetime: 'watched',
    unavailableCodes: [failureCodes.unavailable],
    clock,
    async read(agentId): Promise<GroupChatLog> {
      const log = await desktop.getOrvoBotMessagingGroupChatLog({ agentId });
      if (log.kind === 'ended') left.delete(agentId);
      return log.kind === 'shown' && hasLeft(agentId) ? { kind: 'ended', stillInChat: false } : log;
    },
  });
  const polling = createPollingPolicy({
    name: 'messaging-group-chat-log',
    intervalMs: 10_000,
    leading: false,
    clock,
  });
  const watchers = new Set<() => void>();
  let poll: Handle | null = null;
  const stopPolling = () => {
    poll?.dispose();
    poll = null;
  };

  return {
    snapshotsFor: logs.snapshotsFor,
    refresh: logs.refresh,
    watch(agentId: string) {
      const release = logs.watch(agentId);
      watchers.add(release);
      poll ??= polling.start(async () => logs.refreshWatched());
      return () => {
        release();
        watchers.delete(release);
        if (watchers.size === 0) stopPolling();
      };
    },
    async leave(agentId: string) {
      try {
        const outcome = await desktop.leaveOrvoBotMessagingGroup({ agentId });
        if (outcome === 'left') left.set(agentId, clock.monotonicNow() + GONE_FOR_MS);
        return outcome;
      } finally {
        logs.refresh(agentId);
      }
    },
    connect: logs.connect,
    noteReconnect: logs.noteReconnect,
    noteWindowFocus: logs.refreshWatched,
    reset() {
      left.clear();
      logs.reset();
    },
    dispose() {
      stopPolling();
      logs.dispose();
    },
  };
}
