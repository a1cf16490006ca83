import { useCallback, useEffect } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { linksEqual } from '../../platform/navigation/entrypointLink.ts';
import { useNavigationRuntime } from '../../platform/navigation/views/NavigationProvider.tsx';
import { stepBackWithin } from '../../platform/navigation/views/stepsWithin.ts';
import { attachMouseNavigationButtons } from './mouseButtons.ts';

/** A step through the window's history. The mouse's side buttons take it too. */
export function useHistoryNavigation(): (direction: 1 | -1) => void {
  const { desktop, manageStage, openedFile, pageOverlay, pageStage } = useClient();
  const { actions, store } = useNavigationRuntime();
  const navigate = useCallback(
    (direction: 1 | -1) => {
      const overlay = store.getCanonicalSnapshot().surfaces.overlay?.committed.at(-1);
      const { above } = pageOverlay.snapshots.get() ?? {};
      if (direction < 0 && overlay && above && linksEqual(above, overlay)) return pageOverlay.close();
      if (direction < 0 && stepBackWithin(overlay)) return;
      // These views stand over the chat or in its place. Each has a way back of its own, and is no step of the history.
      const inSight =
        !overlay &&
        [openedFile, pageOverlay, pageStage, manageStage].find(({ snapshots }) => snapshots.get());
      if (direction < 0 && inSight) inSight.close();
      else reportOutcome('navigation', direction < 0 ? actions.back() : actions.forward());
    },
    [actions, store, openedFile, pageOverlay, pageStage, manageStage],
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
