import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

export type GateState = 'unknown' | 'on' | 'off';

/** `unknown` until the gates of whoever is signed in have come. */
export const useFeatureGateState = (gate: string): GateState =>
  useStoreSelector(useClient().featureGateSnapshot.snapshots, ({ gates }) => {
    if (!gates) return 'unknown';
    return gates[gate] === true ? 'on' : 'off';
  });

export const useFeatureGate = (gate: string): boolean =>
  useStoreSelector(
    useClient().experiments.snapshots,
    (experiments) => experiments?.featureGates[gate] === true,
  );

export const useLogGateExposure = (): ((gate: string) => void) => useClient().experiments.logGateExposure;
