import { useCallback, useEffect } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useNavigationRuntime } from '../../platform/navigation/views/NavigationProvider.tsx';
import { attachMouseNavigationButtons } from './mouseButtons.ts';

/** A step through the window's history. The mouse's side buttons take it too. */
export function useHistoryNavigation(): (direction: 1 | -1) => void {
  const { desktop, manageStage } = useClient();
  const { actions, store } = useNavigationRuntime();
  const navigate = useCallback(
    (direction: 1 | -1) => {
      // This screen stands in the place of the chat. It has an arrow back of its own, and is no step of the history.
      const isStageInSight =
        manageStage.snapshots.get() && !store.getCanonicalSnapshot().surfaces.overlay?.committed[0];
      if (direction < 0 && isStageInSight) manageStage.close();
      else reportOutcome('navigation', direction < 0 ? actions.back() : actions.forward());
    },
    [actions, store, manageStage],
  );
  useEffect(
    () => desktop.subscribe({ 'mouse-history-navigation': ({ direction }) => navigate(direction) }),
    [desktop, navigate],
  );
  useEffect(
    // The host tells the main window of the same press, which must not count twice.
    () =>
      attachMouseNavigationButtons(
        document.documentElement,
        desktop.popoutAgentId === null ? () => {} : navigate,
      ),
    [desktop, navigate],
  );
  return navigate;
}
