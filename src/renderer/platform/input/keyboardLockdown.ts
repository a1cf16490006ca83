import { useCallback, useLayoutEffect, useRef } from 'react';

export interface KeyboardLockdown {
  isActive: boolean;
  /** Selects the elements in which keys keep their usual meaning. */
  regionSelector?: string;
  onEscape?(): void;
}

export type AttachKeyboardLockdown = (element: Element | null) => (() => void) | undefined;

/** Shortcuts are blocked, but for those that select and copy text. */
const mayUseKey = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) =>
  ctrlKey || metaKey ? ['a', 'c'].includes(key) : !altKey;

function lockKey(event: KeyboardEvent, { isActive, regionSelector, onEscape }: KeyboardLockdown): void {
  if (!isActive) return;
  const { target, key, shiftKey, ctrlKey, altKey, metaKey } = event;
  const isInRegion =
    regionSelector !== undefined && target instanceof Element && target.closest(regionSelector) !== null;
  event.stopImmediatePropagation();
  const isEscape = key === 'Escape' && !(shiftKey || ctrlKey || altKey || metaKey);
  if (isInRegion && isEscape && onEscape) {
    event.preventDefault();
    onEscape();
  } else if (!isInRegion || !mayUseKey(event)) event.preventDefault();
}

/**
 * Keeps keys from the app behind a surface that holds the window. Attach it as a ref, so that it listens before all
 * effects.
 */
export function useKeyboardLockdown(lockdown: KeyboardLockdown): AttachKeyboardLockdown {
  const latest = useRef(lockdown);
  useLayoutEffect(() => {
    latest.current = lockdown;
  });
  return useCallback((element) => {
    if (!element) return undefined;
    const onKeyDown = (event: KeyboardEvent) => lockKey(event, latest.current);
    addEventListener('keydown', onKeyDown, true);
    return () => removeEventListener('keydown', onKeyDown, true);
  }, []);
}
