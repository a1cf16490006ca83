export type RenderPriority = 'visible' | 'prefetch';

const PRIORITIES = ['visible', 'prefetch'] as const;
const TOTAL_LIMIT = 2;
/** One slot always stays free for what the user is looking at. */
const LIMITS: Record<RenderPriority, number> = { visible: 2, prefetch: 1 };

export function createRenderPriorityGate() {
  const running = { visible: 0, prefetch: 0 };
  const waiting: Record<RenderPriority, (() => void)[]> = { visible: [], prefetch: [] };
  const startWaiting = () => {
    while (running.visible + running.prefetch < TOTAL_LIMIT) {
      const next = PRIORITIES.find((one) => waiting[one].length > 0 && running[one] < LIMITS[one]);
      if (!next) return;
      running[next] += 1;
      waiting[next].shift()?.();
    }
  };
  return {
    acquire: (priority: RenderPriority) =>
      new Promise<void>((resolve) => {
        waiting[priority].push(resolve);
        startWaiting();
      }),
    release(priority: RenderPriority) {
      running[priority] -= 1;
      startWaiting();
    },
  };
}
