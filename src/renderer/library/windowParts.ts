import { useClient } from '../client/useClient.tsx';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { type WindowPart, windowPart } from '../platform/windowPart.ts';

export const windowParts: readonly WindowPart[] = [
  // Where the library and the palette show a page.
  windowPart({
    useShown() {
      const { pageOverlay } = useClient();
      const open = useStore(pageOverlay.snapshots);
      return open && { open, onClose: pageOverlay.close };
    },
    load: async () => (await import('./OpenedPageStage.tsx')).OpenedPageStage,
  }),
];
