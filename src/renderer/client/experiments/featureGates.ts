import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

export type GateState = 'unknown' | 'on' | 'off';

export function useFeatureGateState(gate: string): GateState {
  return useStoreSelector(useClient().experiments.snapshots, (experiments) => {
    if (!experiments) return 'unknown';
    return experiments.featureGates[gate] === true ? 'on' : 'off';
  });
}

export const useFeatureGate = (gate: string): boolean => useFeatureGateState(gate) === 'on';

export const useLogGateExposure = (): ((gate: string) => void) => useClient().experiments.logGateExposure;
