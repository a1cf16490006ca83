import { useEffect } from 'react';
import { useFeatureGate, useLogGateExposure } from '../client/experiments/featureGates.ts';

/** A card's gate. Meeting the card counts as an exposure, whether the gate is on or off. */
export function useExposedGate(gate: string, { isExposed = true } = {}): boolean {
  const logExposure = useLogGateExposure();
  useEffect(() => {
    if (isExposed) logExposure(gate);
  }, [gate, isExposed, logExposure]);
  return useFeatureGate(gate);
}
