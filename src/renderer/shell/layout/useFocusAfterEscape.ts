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
    const onKeyDown = ({ key }: KeyboardEvent) => {
      pending?.dispose();
      if (key !== 'Escape' || !isAnyOverlayOpen()) return;
      pending = closingTime.arm(() => {
        if (document.activeElement === document.body && !isAnyOverlayOpen()) focusOpenComposer(client);
      });
    };
    addEventListener('keydown', onKeyDown, { capture: true });
    return () => {
      removeEventListener('keydown', onKeyDown, { capture: true });
      pending?.dispose();
    };
  }, [client]);
}
