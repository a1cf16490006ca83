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

/** Before they have come, the host has nothing to log, and an exposure would be lost. */
const useAreValuesKnown = (): boolean =>
  useStoreSelector(useClient().featureGateSnapshot.snapshots, ({ gates }) => gates !== null);

export const useFeatureGate = (gate: string): boolean =>
  useStoreSelector(
    useClient().experiments.snapshots,
    (experiments) => experiments?.featureGates[gate] === true,
  );

export const useLogGateExposure = (): ((gate: string) => void) => useClient().experiments.logGateExposure;

/** A view's gate. Meeting the view counts as an exposure, whether the gate is on or off. */
export function useExposedGate(gate: string, { isExposed = true } = {}): boolean {
  const logExposure = useLogGateExposure();
  const isKnown = useAreValuesKnown();
  useEffect(() => {
    if (isExposed && isKnown) logExposure(gate);
  }, [gate, isExposed, isKnown, logExposure]);
  return useFeatureGate(gate);
}

/** What the backend has set for a view, as the view reads it. Meeting the view counts as an exposure. */
export function useDynamicConfig<Value>(name: string, read: (settings: unknown) => Value): Value {
  const { snapshots, logConfigExposure } = useClient().experiments;
  const isKnown = useAreValuesKnown();
  useEffect(() => {
    if (isKnown) logConfigExposure(name);
  }, [isKnown, name, logConfigExposure]);
  return useStoreSelector(snapshots, (experiments) => read(experiments?.dynamicConfigs[name]));
}
