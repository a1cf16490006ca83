import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

const ComputerLifecycle = lazyModule(
  () => import('../../computer/lifecycle/ComputerLifecycle.tsx'),
).component((module) => module.ComputerLifecycle);

/** Loads the views of a rebuild with the first one. They stay afterwards, to tell how it ended. */
export function RebuildNotices() {
  const hasBegun = useStoreSelector(
    useClient().computerRebuild.lockSnapshots,
    ({ isLocked, lastResolution }) => isLocked || lastResolution !== null,
  );
  return hasBegun && <ComputerLifecycle />;
}
