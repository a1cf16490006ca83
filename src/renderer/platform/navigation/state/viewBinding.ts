import type { NavigationCommand } from './commands.ts';
import type { NavigationState } from './navigationState.ts';
import type { NavigationStore } from './navigationStore.ts';
import { deriveView, type NavigationView } from './publishedView.ts';

export interface ShownNavigation {
  readonly state: NavigationState;
  readonly view: NavigationView;
}

/** The store in the form in which components follow it. */
export function createViewBinding({ getCanonicalSnapshot, subscribe, reduce }: NavigationStore) {
  let latest: ShownNavigation | null = null;
  const shownOf = (state: NavigationState, previous: NavigationView | null): ShownNavigation => ({
    state,
    view: deriveView(previous, state),
  });
  return {
    subscribe,
    getSnapshot(): ShownNavigation {
      const state = getCanonicalSnapshot();
      if (latest?.state !== state) latest = shownOf(state, latest?.view ?? null);
      return latest;
    },
    reduce(shown: ShownNavigation, command: NavigationCommand): ShownNavigation {
      const state = reduce(shown.state, command);
      return state === shown.state ? shown : shownOf(state, shown.view);
    },
  };
}
