import { useEffect, useEffectEvent } from 'react';
import { stageMarkers } from '../../chat/stage/markers.ts';
import { useClient } from '../../client/useClient.tsx';
import { isCommandKey } from '../../platform/input/commandKey.ts';
import { topSurface } from '../../platform/overlays/openStack.ts';

/**
 * The key that searches what is open over the conversation, wherever the focus is, and ahead of the conversation's own search.
 * `searched` gives what holds the text, if it is there. Below a menu, a picture or another page, nobody would see the search.
 */
export function useFindKey(searched: () => Element | null | undefined, open: () => void): void {
  const isMac = useClient().desktop.initialEnvironment.platform === 'mac';
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.defaultPrevented || !isCommandKey(event, 'f', { isMac })) return;
    const element = searched();
    if (!element || topSurface()?.contains(element) === false || !isInTopStage(element)) return;
    event.preventDefault();
    open();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    document.addEventListener('keydown', listener, { capture: true });
    return () => document.removeEventListener('keydown', listener, { capture: true });
  }, []);
}

const STAGE = `[${stageMarkers.stage}]`;

/** A stage that opens over another follows it in the page, or lies in it. */
const isInTopStage = (element: Element) =>
  element.closest(STAGE) === [...document.querySelectorAll(STAGE)].at(-1);
