import {
  type FocusEvent,
  type KeyboardEvent,
  type SyntheticEvent,
  useCallback,
  useLayoutEffect,
} from 'react';
import { useStoreSelector } from '../stores/useStoreSelector.ts';
import { isInCoveredRegion } from './coveredRegions.ts';
import { installCoveredFocusGuards } from './focusGuards.ts';
import { installFocusSkipSentinels } from './focusSkip.ts';
import { installSelectionRedirect } from './selectionRedirect.ts';
import { shellCovers } from './shellCovers.ts';

export interface ShellRegionProps {
  'data-shell-region': string;
  'aria-hidden'?: true;
  onFocusCapture?: (event: FocusEvent) => void;
  onKeyDownCapture?: (event: KeyboardEvent) => void;
}

/** Whether a surface lies over the region. */
export const useShellRegionCovered = (region: string): boolean =>
  useStoreSelector(
    shellCovers.regions,
    useCallback((regions) => regions.has(region), [region]),
  );

/** The props of a region's element. While the region is covered, nothing in it can be reached. */
export function useShellRegion(region: string): ShellRegionProps {
  const isCovered = useShellRegionCovered(region);

  useLayoutEffect(() => {
    shellCovers.settle(region, isCovered);
    if (!isCovered) return;
    const removals = [installSelectionRedirect(), installCoveredFocusGuards(), installFocusSkipSentinels()];
    return () => {
      for (const remove of removals) remove();
    };
  }, [region, isCovered]);

  return isCovered
    ? {
        'data-shell-region': region,
        'aria-hidden': true,
        onFocusCapture: giveFocusBack,
        onKeyDownCapture: dropKey,
      }
    : { 'data-shell-region': region };
}

/** React also tells a region of events in dialogs and menus that its own components opened. */
const isBehindCover = ({ currentTarget, target }: SyntheticEvent): boolean =>
  target instanceof Element && currentTarget.contains(target) && isInCoveredRegion(target);

/**
 * A click can still bring the focus here, so it is given back. A focus that was here before the cover came may move on,
 * so that it can leave.
 */
function giveFocusBack(event: FocusEvent): void {
  const { relatedTarget: before, target } = event;
  if (!isBehindCover(event) || (before instanceof Element && isInCoveredRegion(before))) return;
  event.stopPropagation();
  if (before instanceof HTMLElement) before.focus({ preventScroll: true });
  if (target === document.activeElement && target instanceof HTMLElement) target.blur();
}

/**
 * Drops the keys of a focus that was here before the cover came. Tab still works, so that it can leave, and Escape is
 * for the cover.
 */
function dropKey(event: KeyboardEvent): void {
  if (!isBehindCover(event) || event.key === 'Tab' || event.key === 'Escape') return;
  event.preventDefault();
  event.stopPropagation();
}
