import { useLayoutEffect, useRef, useState } from 'react';
import { createOverlayStackEntry, overlayRaiseGroup } from '../../platform/overlays/openStack.ts';

export interface OverlayStackOptions {
  isOpen?: boolean;
  modal?: boolean;
  /** Each change brings the overlay above the others that have one. */
  raiseGeneration?: unknown;
}

export interface OverlayStackPlace {
  /** Whether this is the topmost overlay, which alone answers Escape. */
  isTop(): boolean;
  ariaModal: true | undefined;
}

export function useOverlayStack(options: OverlayStackOptions = {}): OverlayStackPlace {
  const { isOpen = true, modal = false, raiseGeneration } = options;
  const [entry] = useState(() =>
    createOverlayStackEntry(raiseGeneration === undefined ? undefined : overlayRaiseGroup),
  );
  const lastSeen = useRef(raiseGeneration);

  useLayoutEffect(() => {
    entry.declareOpen(isOpen);
    if (Object.is(raiseGeneration, lastSeen.current)) return;
    lastSeen.current = raiseGeneration;
    entry.raise();
  }, [entry, isOpen, raiseGeneration]);
  useLayoutEffect(() => entry.arm(), [entry]);

  return { isTop: entry.isTop, ariaModal: (modal && isOpen) || undefined };
}
