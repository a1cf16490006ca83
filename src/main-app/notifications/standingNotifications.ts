import type { AgentStatusFrame } from '../../contracts/coordinator/agentStatus.ts';
import type { Notice } from '../../desktop-runtime/contract/system.ts';
import type { Clock } from '../../foundation/clock.ts';
import { type CloseRule, isClosedBy } from './closeRules.ts';
import { createThreadReads, type ThreadReadings } from './threadReads.ts';

/** The notifications on the desktop, each until its rule closes it. */
export interface StandingNotifications {
  add(notice: Notice, agentId: string, rule: CloseRule): void;
  noteFrame(frame: AgentStatusFrame): void;
  closeAllOf(agentId: string): void;
  closeAll(): void;
}

export interface StandingNotificationsDeps {
  readAgentTasks(agentId: string, signal: AbortSignal): Promise<ThreadReadings>;
  clock: Clock;
}

/** On some desktops a question stays until it is answered, and many would cover the screen. */
const OPEN_LIMIT = 8;

interface StandingNotification {
  notice: Notice;
  agentId: string;
  rule: CloseRule;
}

export function createStandingNotifications(deps: StandingNotificationsDeps): StandingNotifications {
  const active = new Set<StandingNotification>();
  /** The list of tasks may lag behind the message: "read" counts only after "unread". */
  const threadsSeenUnread = new WeakSet<StandingNotification>();
  const unreadThreadsAtRead = new Map<string, number>();
  const openOf = (agentId: string) => [...active].filter((open) => open.agentId === agentId);
  const close = (open: StandingNotification) => {
    active.delete(open);
    open.notice.close();
  };

  const threads = createThreadReads({
    ...deps,
    isNeeded: (agentId) => openOf(agentId).some(({ rule }) => rule.kind === 'thread'),
    onRead(agentId, readings) {
      unreadThreadsAtRead.set(agentId, [...readings.values()].filter((isRead) => !isRead).length);
      for (const open of openOf(agentId)) {
        const isRead = open.rule.kind === 'thread' ? readings.get(open.rule.taskId) : undefined;
        if (isRead === false) threadsSeenUnread.add(open);
        else if (isRead && threadsSeenUnread.has(open)) close(open);
      }
    },
  });

  return {
    add(notice, agentId, rule) {
      const open = { notice, agentId, rule };
      active.add(open);
      notice.once('close', () => active.delete(open));
      const [oldest] = active;
      if (oldest && active.size > OPEN_LIMIT) close(oldest);
      if (rule.kind === 'thread') threads.readThreadsOf(agentId);
    },
    noteFrame(frame) {
      const { agentId, client } = frame;
      for (const open of openOf(agentId)) if (isClosedBy(open.rule, frame)) close(open);
      const unread = client?.unreadThreadCount;
      if (unread !== undefined && (unread !== unreadThreadsAtRead.get(agentId) || threads.isReading(agentId)))
        threads.readThreadsOf(agentId);
    },
    closeAllOf: (agentId) => openOf(agentId).forEach(close),
    closeAll() {
      threads.abortAll();
      unreadThreadsAtRead.clear();
      active.forEach(close);
    },
  };
}
