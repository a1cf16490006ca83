import type { Page } from '../../../desktop-runtime/contract/pages.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { createTimerSlot, type TimerSlot } from '../../../foundation/timing/timerSlot.ts';
import type { ClientPresence, PresenceReport } from './clientPresence.ts';

export interface ViewedAgent {
  agentId: string | null;
  taskId?: string | undefined;
  viewedAtMs?: number | undefined;
}

/** Whose conversation each page shows. */
export interface ViewedAgents {
  view(page: Page, viewed: ViewedAgent): Promise<void>;
  isViewed(agentId: string): boolean;
  dispose(): void;
}

/** The backend forgets what it isn't told again. */
export function createViewedAgents({
  presence,
  clock,
}: {
  presence: ClientPresence;
  clock: Clock;
}): ViewedAgents {
  const views = new Map<Page, { agentId: string; renewal: TimerSlot }>();
  const isViewed = (agentId: string) =>
    views.entries().some(([page, view]) => view.agentId === agentId && !page.isGone);

  const leave = (page: Page) => {
    const left = views.get(page);
    left?.renewal.dispose();
    views.delete(page);
    if (!left || isViewed(left.agentId)) return;
    presence
      .report({ agentId: left.agentId, viewing: false })
      .catch((error: unknown) => reportDesktopEdgeFailure('client-presence', 'leave', error));
  };

  return {
    isViewed,
    async view(page, { agentId, taskId, viewedAtMs: seenViewedAtMs }) {
      if (views.get(page)?.agentId !== agentId) leave(page);
      views.get(page)?.renewal.dispose();
      if (agentId === null) return;
      const renewal = createTimerSlot();
      views.set(page, { agentId, renewal });

      const tell = async (report: PresenceReport) => {
        const { presenceTtlMs } = await presence.report(report);
        if (presenceTtlMs > 0) renewal.arm(clock.schedule(presenceTtlMs / 2, renew));
      };
      const renew = () => {
        if (page.isGone) return leave(page);
        tell({ agentId, viewing: true, taskId }).catch((error: unknown) =>
          reportDesktopEdgeFailure('client-presence', 'renew', error),
        );
      };
      await tell({ agentId, viewing: true, taskId, seenViewedAtMs });
    },
    dispose() {
      for (const { renewal } of views.values()) renewal.dispose();
      views.clear();
    },
  };
}
