import { useEffect } from 'react';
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

/** A view's gate. Meeting the view counts as an exposure, whether the gate is on or off. */
export function useExposedGate(gate: string, { isExposed = true } = {}): boolean {
  const logExposure = useLogGateExposure();
  useEffect(() => {
    if (isExposed) logExposure(gate);
  }, [gate, isExposed, logExposure]);
  return useFeatureGate(gate);
}
