import { useClient } from '../client/useClient.tsx';
import { lazyModule } from '../platform/lazyModule.tsx';
import { useStore } from '../platform/stores/useStoreSelector.ts';

const Stage = lazyModule(() => import('../file-viewers/OpenedFileStage.tsx')).component(
  (module) => module.OpenedFileStage,
);

/** Where `openFile` shows a file. */
export function OpenedFile() {
  const { openedFile } = useClient();
  const opened = useStore(openedFile.snapshots);
  return opened && <Stage file={opened} onClose={openedFile.close} />;
}
