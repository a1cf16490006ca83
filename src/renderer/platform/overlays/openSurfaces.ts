import { type RefCallback, useCallback, useLayoutEffect, useState } from 'react';
import { createOverlayStackEntry, type OverlayStackEntry } from './openStack.ts';

/** The dialogs, menus and popovers that are open. */
const openSurfaces = new Set<OverlayStackEntry>();

export const isKitLayerOpen = (): boolean => openSurfaces.size > 0;

/** Puts a dialog, a menu or a popover on the stack of open overlays. The result belongs to its popup's `ref`. */
export function useOpenSurface(isOpen: boolean): RefCallback<HTMLElement> {
  const [entry] = useState(createOverlayStackEntry);

  useLayoutEffect(() => {
    entry.declareOpen(isOpen);
    if (!isOpen) return;
    openSurfaces.add(entry);
    return () => {
      openSurfaces.delete(entry);
      entry.declareOpen(false);
    };
  }, [entry, isOpen]);

  return useCallback(
    (popup) => {
      if (!popup) return;
      const release = [entry.arm(), entry.contain(popup)];
      return () => {
        for (const letGo of release) letGo();
      };
    },
    [entry],
  );
}

/** Puts a dialog of another kit among the open surfaces, until `leave` is called. */
export function joinOpenSurfaces(surface: HTMLElement) {
  const entry = createOverlayStackEntry();
  entry.declareOpen(true);
  openSurfaces.add(entry);
  const release = [entry.arm(), entry.contain(surface)];
  return {
    isTop: entry.isTop,
    leave() {
      openSurfaces.delete(entry);
      for (const letGo of release) letGo();
    },
  };
}
