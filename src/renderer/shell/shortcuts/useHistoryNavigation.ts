import { useCallback, useEffect } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useNavigation } from '../../platform/navigation/views/NavigationProvider.tsx';
import { attachMouseNavigationButtons } from './mouseButtons.ts';

/** A step through the window's history. The mouse's side buttons take it too. */
export function useHistoryNavigation(): (direction: 1 | -1) => void {
  const { desktop } = useClient();
  const navigation = useNavigation();
  const navigate = useCallback(
    (direction: 1 | -1) =>
      reportOutcome('navigation', direction < 0 ? navigation.back() : navigation.forward()),
    [navigation],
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
