import { addTransitionType, startTransition, useLayoutEffect, useState } from 'react';
import type { NavigationCommand } from './commands.ts';
import type { NavigationStore } from './navigationStore.ts';

/**
 * What a component shows of the navigation. While new views are still being rendered, urgent changes apply to the old
 * ones on screen; React applies them to the new ones too.
 */
export function useNavigationSnapshot<Snapshot>(
  subscribe: NavigationStore['subscribe'],
  getSnapshot: () => Snapshot,
  reduce: (shown: Snapshot, command: NavigationCommand) => Snapshot,
): Snapshot {
  const [shown, setShown] = useState(getSnapshot);
  useLayoutEffect(() => {
    const takeFresh = () => setShown(getSnapshot());
    const stop = subscribe((update) => {
      if (update.kind === 'default') return setShown((before) => reduce(before, update.command));
      if (update.types.length > 0) endRunningViewTransition();
      startTransition(() => {
        for (const type of update.types) addTransitionType(type);
        takeFresh();
      });
    });
    // Something may have happened between rendering and now.
    takeFresh();
    return stop;
  }, [subscribe, getSnapshot, reduce]);
  return shown;
}

/** React lets an animation end before it shows the next view; nobody who clicks again wants to watch it. */
function endRunningViewTransition(): void {
  const { activeViewTransition } = document as { activeViewTransition?: { skipTransition(): void } | null };
  activeViewTransition?.skipTransition();
}
