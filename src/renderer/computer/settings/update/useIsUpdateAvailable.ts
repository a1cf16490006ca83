import { useForeverBox } from '../../../client/box/forever-box/useForeverBox.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStore, useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';

/** Whether the Bots' computer can be updated; undefined until that is known. */
export function useIsUpdateAvailable(): boolean | undefined {
  const { serverBoxState, roster } = useClient();
  // All of the user's own Bots share one box, so any of them can tell.
  const boxId = useStoreSelector(
    roster.snapshots,
    ({ agents }) => agents.rows.find((row) => !row.isGroup && row.viewerIsOwner !== false)?.id ?? '',
  );
  const saidByBox = useForeverBox(boxId).status?.imageUpdateAvailable;
  return useStore(serverBoxState)?.isImageUpdateAvailable ?? saidByBox;
}
