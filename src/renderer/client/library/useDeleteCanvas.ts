import { useCallback } from 'react';
import type { CanvasLocator } from '../../../contracts/host/pages.ts';
import { useClient } from '../useClient.tsx';

/** After a failure, all lists and views stay as they were. */
export function useDeleteCanvas() {
  const client = useClient();
  return useCallback(
    async (locator: CanvasLocator): Promise<CanvasLocator> => {
      const account = client.accountScope();
      const deleted = await client.desktop.deleteCanvas({ locator });
      if (account.aborted) return deleted;
      client.noteCanvasDeleted(deleted);
      return deleted;
    },
    [client],
  );
}
