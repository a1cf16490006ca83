import { useEffect, useEffectEvent } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { isCommandKey } from '../../platform/input/commandKey.ts';

/** The key that searches what is open over the conversation, wherever the focus is, and ahead of the conversation's own search. */
export function useFindKey(open: () => void, canOpen = () => true): void {
  const isMac = useClient().desktop.initialEnvironment.platform === 'mac';
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.defaultPrevented || !isCommandKey(event, 'f', { isMac }) || !canOpen()) return;
    event.preventDefault();
    open();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    document.addEventListener('keydown', listener, { capture: true });
    return () => document.removeEventListener('keydown', listener, { capture: true });
  }, []);
}
