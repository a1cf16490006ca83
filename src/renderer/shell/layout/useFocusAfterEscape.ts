import { useEffect } from 'react';
import type { Handle } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { focusOpenComposer } from '../../chat/composer/intake/fillComposer.ts';
import { useClient } from '../../client/useClient.tsx';
import { isAnyOverlayOpen } from '../../platform/overlays/openStack.ts';

/** By then, what closes has given the focus back, if it can. */
const closingTime = createDelayPolicy({ name: 'focus-after-escape', delayMs: 300 });

/**
 * What was open gives the focus back to its button. In a window that has become narrow meanwhile, that may be hidden;
 * the chat then gets the focus.
 */
export function useFocusAfterEscape(): void {
  const client = useClient();
  useEffect(() => {
    let pending: Handle | null = null;
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    const isNowhere = () => document.activeElement === document.body;
    // Moving the focus would undo the user's text selection.
    const isReading = () => getSelection()?.isCollapsed === false;
    const forget = () => pending?.dispose();
    const onKeyDown = ({ key }: KeyboardEvent) => {
      forget();
      if (key !== 'Escape' || !isAnyOverlayOpen() || isNowhere()) return;
      pending = closingTime.arm(() => {
        if (isNowhere() && !isAnyOverlayOpen() && !isReading()) focusOpenComposer(client);
      });
    };
    addEventListener('keydown', onKeyDown, options);
    addEventListener('pointerdown', forget, options);
    return () => {
      listening.abort();
      forget();
    };
  }, [client]);
}
