import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

export function useUsageWarning() {
  const { snapshots, noteShown, dismiss, noteGetMoreUsage, seatRequestRecorder } = useClient().usageWarning;
  return { state: useStore(snapshots), noteShown, dismiss, noteGetMoreUsage, seatRequestRecorder };
}
