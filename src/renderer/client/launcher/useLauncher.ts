import { useMemo } from 'react';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';
import type { LauncherActions, LauncherSnapshot } from './launcherStore.ts';

export function launcherStateOf({ phase, creation }: LauncherSnapshot) {
  const isStaged = phase === 'staging' && creation !== null;
  return {
    phase,
    pending: creation?.outcome ? null : creation,
    staged:
      isStaged && creation.look
        ? { ...creation, look: creation.look, isTimedOut: creation.outcome === 'timed-out' }
        : null,
    groupFailure:
      creation?.kind === 'group' && creation.failure !== undefined
        ? {
            failure: creation.failure,
            reason: creation.failureReason ?? null,
            expectsContent: creation.expectsContent,
          }
        : null,
  };
}

export type LauncherState = ReturnType<typeof launcherStateOf>;
export type StagedBot = NonNullable<LauncherState['staged']>;

export function useLauncherState(): LauncherState {
  const snapshot = useStore(useClient().launcher.snapshots);
  return useMemo(() => launcherStateOf(snapshot), [snapshot]);
}

export const useLauncherActions = (): LauncherActions => useClient().launcher;
