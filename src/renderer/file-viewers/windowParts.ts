import { useClient } from '../client/useClient.tsx';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { type WindowPart, windowPart } from '../platform/windowPart.ts';

export const windowParts: readonly WindowPart[] = [
  // Where `openFile` shows a file.
  windowPart({
    useShown() {
      const { openedFile } = useClient();
      const file = useStore(openedFile.snapshots);
      return file && { file, onClose: openedFile.close };
    },
    load: async () => (await import('./OpenedFileStage.tsx')).OpenedFileStage,
  }),
];
