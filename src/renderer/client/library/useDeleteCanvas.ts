import { useCallback } from 'react';
import type { CanvasLocator } from '../../../contracts/host/pages.ts';
import { useClient } from '../useClient.tsx';

/** Deletes a canvas, and then takes it out of every list and view. After a failure, all stays as it was. */
export function useDeleteCanvas() {
  const client = useClient();
  return useCallback(
    async (locator: CanvasLocator): Promise<CanvasLocator> => {
      const account = client.accountScope();
      const deleted = await client.desktop.deleteCanvas({ locator });
      if (account.aborted) return deleted;
      const { canvasId } = deleted;
      client.canvasShare.noteDeleted(deleted);
      for (const includeDocuments of [false, true])
        client.libraryPagesFor({ includeDocuments }).commands.removeCanvas({ canvasId });
      client.pageOverlay.closeWhere(({ page }) => page.kind === 'canvas' && page.canvasId === canvasId);
      client.pageStage.closeWhere(({ target }) => target.kind === 'canvas' && target.id === canvasId);
      return deleted;
    },
    [client],
  );
}
