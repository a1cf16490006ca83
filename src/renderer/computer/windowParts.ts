import { useClient } from '../client/useClient.tsx';
import { useStore, useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { type WindowPart, windowPart } from '../platform/windowPart.ts';

export const windowParts: readonly WindowPart[] = [
  windowPart({
    place: 'banner',
    // It stays after a rebuild, to tell how that ended.
    useShown: () =>
      useStoreSelector(
        useClient().computerRebuild.lockSnapshots,
        ({ isLocked, lastResolution }) => isLocked || lastResolution !== null,
      ) && {},
    load: async () => (await import('./rebuild-progress/ComputerLifecycle.tsx')).ComputerLifecycle,
  }),
  windowPart({
    place: 'banner',
    useShown() {
      const { state, agentId } = useStore(useClient().teachRecording.snapshots);
      return state === 'recording' && agentId !== null && { agentId };
    },
    load: async () => (await import('./teach/RecordingBanner.tsx')).RecordingBanner,
  }),
];
