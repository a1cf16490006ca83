import { useFeatureGateState } from '../experiments/featureGates.ts';
import { useClient } from '../useClient.tsx';

export const useIsMac = (): boolean => useClient().desktop.initialEnvironment.platform === 'mac';

/** Whether the account has what a gate opens on Macs. */
export function useMacAvailability(gate: string): 'available' | 'unsupported' | 'loading' | 'off' {
  const isMac = useIsMac();
  const state = useFeatureGateState(gate);
  if (!isMac) return 'unsupported';
  return state === 'unknown' ? 'loading' : state === 'on' ? 'available' : 'off';
}
