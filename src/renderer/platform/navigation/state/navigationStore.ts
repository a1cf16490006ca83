import { createListeners, type Stop } from '../../../../foundation/ports/listeners.ts';
import type { CommitMode } from '../../../../foundation/resources/cell.ts';
import type { SurfaceDeclaration } from '../surfaces.ts';
import { type NavigationCommand, transitionTypesOf } from './commands.ts';
import { type FollowMappers, followKeysOf } from './followKeys.ts';
import type { TimingMeasures } from '../timingMeasures.ts';
import { initialNavigationState, type NavigationState, type Stacks } from './navigationState.ts';
import { createNavigationReducer, type NavigationReducer } from './reduceNavigation.ts';

/** Components carry out a `default` update on what they show; for a `transition` they take the new state when ready. */
export type NavigationUpdate =
  | { readonly kind: 'default'; readonly command: NavigationCommand }
  | { readonly kind: 'transition'; readonly types: readonly string[] };

/** What a window shows, and where its user has been. */
export interface NavigationStore {
  getCanonicalSnapshot(): NavigationState;
  dispatch(command: NavigationCommand, priority?: CommitMode): void;
  subscribe(fn: (update: NavigationUpdate) => void): Stop;
  readonly reduce: NavigationReducer;
}

export interface NavigationStoreOptions {
  readonly surfaces: SurfaceDeclaration;
  readonly idle: Stacks;
  readonly follow: FollowMappers;
  readonly measures: TimingMeasures;
}

export function createNavigationStore({
  surfaces,
  idle,
  follow,
  measures,
}: NavigationStoreOptions): NavigationStore {
  const reduce = createNavigationReducer(follow);
  const listeners = createListeners<[NavigationUpdate]>();
  const initial = initialNavigationState(surfaces, idle);
  let state = { ...initial, followKeys: followKeysOf(initial, follow) };
  return {
    getCanonicalSnapshot: () => state,
    dispatch(command, priority = 'default') {
      const before = state;
      state = reduce(before, command);
      if (state === before) return;
      const types = transitionTypesOf(command, before.history);
      const startMs = measures.now();
      listeners.tell(
        priority === 'transition' ? { kind: 'transition', types } : { kind: 'default', command },
      );
      if (measures.active)
        measures.record({ startMs, durationMs: measures.now() - startMs, detail: { kind: 'publish' } });
    },
    subscribe: listeners.add,
    reduce,
  };
}
