import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';

const RecordingBanner = lazyModule(() => import('../../computer/teach/RecordingBanner.tsx')).component(
  (module) => module.RecordingBanner,
);

export function RecordingNotice() {
  const { state, agentId } = useStore(useClient().teachRecording.snapshots);
  return state === 'recording' && agentId !== null && <RecordingBanner agentId={agentId} />;
}
