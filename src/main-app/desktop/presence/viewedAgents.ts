import type { Page } from '../../../desktop-runtime/contract/pages.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot, type TimerSlot } from '../../../foundation/timing/timerSlot.ts';
import type { ClientPresence, PresenceReport } from './clientPresence.ts';

export interface ViewedAgent {
  agentId: string | null;
  taskId?: string | undefined;
  viewedAtMs?: number | undefined;
  isMainChatBeside?: boolean | undefined;
}

export interface ShownChat {
  agentId: string;
  taskId: string | null;
  isMainChatBeside: boolean;
}

/** Whose conversation each page shows, and which of them the user looks at. */
export interface ViewedAgents {
  view(page: Page, viewed: ViewedAgent): Promise<void>;
  shownIn(page: Page): ShownChat | null;
  isViewed(agentId: string): boolean;
  /** Must be part of each report that concerns no Bot, or the backend believes that the user has left the chat. */
  viewNow(): Pick<PresenceReport, 'agentId' | 'viewing' | 'taskId'>;
  /** `isWatched` may answer differently now. */
  noteAttentionMoved(): void;
  /** Network or backend are there again, and may have missed something. */
  noteReturn(): void;
  /** What the pages showed belonged to the account that has left, and isn't reported any more. */
  noteAccountDeparted(): void;
  /** The app quits, and shows no chat any more. Never fails, and never takes long. */
  leaveAll(): Promise<void>;
}

interface View {
  agentId: string;
  renewal: TimerSlot;
  /** The last report, until the backend has answered it. */
  unheard: PresenceReport | null;
  renew(): void;
}

const RETRY_MS = 15_000;
const FAREWELL_MS = 1000;

/**
 * The backend takes what arrives in a viewed chat as read, so a chat counts only while its window is watched.
 * And it forgets what it isn't told again.
 */
export function createViewedAgents({
  presence,
  isWatched,
  clock,
}: {
  presence: Pick<ClientPresence, 'report'>;
  isWatched(page: Page): boolean;
  clock: Clock;
}): ViewedAgents {
  const shown = new Map<Page, ShownChat>();
  const views = new Map<Page, View>();
  /** Bots whose chats the backend may still take for viewed. */
  const unheardLeaves = new Set<string>();
  const farewell = createDeadlinePolicy({ name: 'client-presence-farewell', timeoutMs: FAREWELL_MS, clock });

  const isViewed = (agentId: string) =>
    views.entries().some(([page, view]) => view.agentId === agentId && !page.isGone);

  const leave = async (page: Page) => {
    const left = views.get(page);
    left?.renewal.dispose();
    views.delete(page);
    if (left) await tellLeft(left.agentId);
  };
  const tellLeft = async (agentId: string) => {
    if (isViewed(agentId)) return void unheardLeaves.delete(agentId);
    unheardLeaves.add(agentId);
    try {
      await presence.report({ agentId, viewing: false });
      unheardLeaves.delete(agentId);
    } catch (error) {
      reportDesktopEdgeFailure('client-presence', 'leave', error);
    }
  };
  const enter = async (
    page: Page,
    chat: ShownChat,
    first: Pick<PresenceReport, 'seenViewedAtMs' | 'intent'> = {},
  ) => {
    const { agentId } = chat;
    const viewing = { agentId, viewing: true, taskId: chat.taskId ?? undefined };
    const renewal = createTimerSlot();
    views.get(page)?.renewal.dispose();

    const tell = async () => {
      const report = (view.unheard ??= viewing);
      const renewIn = (delayMs: number) =>
        renewal.arm(createDelayPolicy({ name: 'viewed-agent-renewal', delayMs, clock }).arm(view.renew));
      try {
        const { presenceTtlMs } = await presence.report(report);
        view.unheard = null;
        if (presenceTtlMs > 0) renewIn(presenceTtlMs / 2);
      } catch (error) {
        // Otherwise the chat on the screen would stay unread until the user opens another.
        renewIn(RETRY_MS);
        throw error;
      }
    };
    const view: View = {
      agentId,
      renewal,
      unheard: { ...viewing, ...first },
      renew() {
        if (page.isGone || !isWatched(page)) return void leave(page);
        tell().catch(reportRenewalFailure);
      },
    };
    views.set(page, view);
    await tell();
  };

  return {
    isViewed,
    shownIn: (page) => shown.get(page) ?? null,
    viewNow() {
      // No event tells that the user has sat idle for too long.
      const watched = [...views.keys()].filter((page) => !page.isGone && isWatched(page));
      const chat = watched.flatMap((page) => shown.get(page) ?? []).at(-1);
      return chat
        ? { agentId: chat.agentId, viewing: true, taskId: chat.taskId ?? undefined }
        : { viewing: false };
    },
    async view(page, { agentId, taskId = null, viewedAtMs, isMainChatBeside = false }) {
      const isOpened = shown.get(page)?.agentId !== agentId;
      if (views.get(page)?.agentId !== agentId) void leave(page);
      if (agentId === null) return void shown.delete(page);
      const chat = { agentId, taskId, isMainChatBeside };
      shown.set(page, chat);
      if (isWatched(page))
        await enter(page, chat, { seenViewedAtMs: viewedAtMs, ...(isOpened && { intent: 'chat_open' }) });
    },
    noteAttentionMoved() {
      for (const [page, chat] of shown) {
        if (page.isGone) shown.delete(page);
        if (page.isGone || !isWatched(page)) void leave(page);
        else if (!views.has(page)) enter(page, chat).catch(reportRenewalFailure);
      }
    },
    noteReturn() {
      for (const agentId of [...unheardLeaves]) void tellLeft(agentId);
      for (const { unheard, renew } of [...views.values()]) if (unheard) renew();
    },
    noteAccountDeparted() {
      unheardLeaves.clear();
      for (const { renewal } of views.values()) renewal.dispose();
      views.clear();
      shown.clear();
    },
    async leaveAll() {
      shown.clear();
      const told = Promise.all([...views.keys()].map(leave));
      await farewell.run(() => told).catch(() => {});
    },
  };
}

const reportRenewalFailure = (error: unknown) => reportDesktopEdgeFailure('client-presence', 'renew', error);
