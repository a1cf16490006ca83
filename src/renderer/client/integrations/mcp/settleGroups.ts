import type { Clock, Handle } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';

const MOST_HELD_MS = 100;

interface Group {
  unsettled: number;
  isOpen: boolean;
  held: (() => void)[];
  timer: Handle | null;
}

/** Operations that begin together hand over their results together, so that the screen changes once. */
export function createSettleGroups(clock: Clock) {
  const groups = new Set<Group>();
  let open: Group | null = null;
  let isDisposed = false;

  const flush = (group: Group) => {
    group.timer?.dispose();
    group.timer = null;
    for (const deliver of group.held.splice(0)) deliver();
    if (!group.isOpen && group.unsettled === 0) groups.delete(group);
  };
  const flushIfComplete = (group: Group) => {
    if (!group.isOpen && group.unsettled === 0) flush(group);
  };
  const openGroup = (): Group => {
    const group: Group = { unsettled: 0, isOpen: true, held: [], timer: null };
    groups.add(group);
    // Whatever one press or one change starts, it starts before this runs.
    queueMicrotask(() => {
      group.isOpen = false;
      if (open === group) open = null;
      flushIfComplete(group);
    });
    return group;
  };

  return {
    inGroup<T>(operation: () => Promise<T>): Promise<T> {
      const group = (open ??= openGroup());
      group.unsettled++;
      return new Promise<T>((resolve, reject) => {
        const land = (deliver: () => void) => {
          group.unsettled--;
          group.held.push(deliver);
          if (isDisposed) return flush(group);
          group.timer ??= createDelayPolicy({ name: 'mcp-settle-group', delayMs: MOST_HELD_MS, clock }).arm(
            () => flush(group),
          );
          flushIfComplete(group);
        };
        Promise.try(operation).then(
          (result) => land(() => resolve(result)),
          (error: unknown) => land(() => reject(error as Error)),
        );
      });
    },
    dispose() {
      isDisposed = true;
      for (const group of groups) flush(group);
    },
  };
}
