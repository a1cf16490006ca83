import { useClient } from '../client/useClient.tsx';
import { lazyModule } from '../platform/lazyModule.tsx';
import { useStore } from '../platform/stores/useStoreSelector.ts';

const Stage = lazyModule(() => import('../library/OpenedPageStage.tsx')).component(
  (module) => module.OpenedPageStage,
);

/** Where the library and the palette show a page. */
export function OpenedPage() {
  const { pageOverlay } = useClient();
  const open = useStore(pageOverlay.snapshots);
  return open && <Stage open={open} onClose={pageOverlay.close} />;
}
