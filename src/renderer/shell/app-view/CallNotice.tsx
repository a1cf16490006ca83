import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

const AwayCallChip = lazyModule(() => import('../../voice/call/AwayCallChip.tsx')).component(
  (module) => module.AwayCallChip,
);

export function CallNotice() {
  const hasCall = useStoreSelector(useClient().voiceCalls.snapshots, (call) => call !== null);
  return hasCall && <AwayCallChip />;
}
