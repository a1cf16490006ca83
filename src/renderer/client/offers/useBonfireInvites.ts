import { useMemo } from 'react';
import { useClient } from '../useClient.tsx';

export function useBonfireInvites() {
  const { load, refresh, createLink, sendInvite, setDevScenario, openDialog, closeDialog } =
    useClient().bonfire;
  return useMemo(
    () => ({ load, refresh, createLink, sendInvite, setDevScenario, openDialog, closeDialog }),
    [load, refresh, createLink, sendInvite, setDevScenario, openDialog, closeDialog],
  );
}
