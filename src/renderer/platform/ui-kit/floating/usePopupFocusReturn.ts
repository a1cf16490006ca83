import { type RefObject, useCallback, useLayoutEffect, useRef, useState } from 'react';
import { focusedElement } from '../../input/focusedElement.ts';

/** How the user came to a popup, the latest first: what had the focus, the popup that this was in, and so on. */
type Way = readonly HTMLElement[];

const ways = new WeakMap<Element, RefObject<Way>>();

/**
 * Where the focus goes when a popup closes. Once what opened it has gone, the primitive would choose what an earlier
 * popup was opened from, such as another Bot's row. The next Enter would open that Bot's chat, and the rest of a prompt
 * be sent there.
 */
export function usePopupFocusReturn(
  isOpen: boolean,
  popupRef: RefObject<HTMLElement | null>,
  defaultOpen = false,
) {
  const [opening, setOpening] = useState<{ isOpen: boolean; way: Way }>({ isOpen: false, way: [] });
  // Done during rendering, since a field in the popup may take the focus as it is drawn.
  if (opening.isOpen !== isOpen)
    setOpening({ isOpen, way: isOpen ? wayFrom(focusedElement()) : opening.way });
  const way = useRef<Way>([]);
  useLayoutEffect(() => {
    way.current = opening.way;
  }, [opening.way]);
  const trigger = useRef<Element>(undefined);
  /** When a popup begins open, only the primitive knows its trigger, which may have just replaced another. */
  const hasBegunOpen = useRef(defaultOpen);

  return {
    noteTrigger(element: Element | undefined) {
      trigger.current = element;
      hasBegunOpen.current = false;
    },
    noteWay: useCallback((popup: HTMLElement) => void ways.set(popup, way), []),
    finalFocus(): HTMLElement | boolean {
      const focused = focusedElement();
      const portal = popupRef.current?.closest('[data-base-ui-portal]');
      // The focus has been moved elsewhere meanwhile.
      if (focused && !portal?.contains(focused)) return false;
      if (hasBegunOpen.current || isThere(trigger.current)) return true;
      const place = way.current.find(isThere);
      if (!place || place.tabIndex >= 0) return place ?? false;
      // The primitive would go on to its first control, such as the first row of a list or what closes a dialog.
      queueMicrotask(() => focusedElement() ?? place.focus({ preventScroll: true }));
      return false;
    },
  };
}

function wayFrom(element: HTMLElement | null): Way {
  if (!element) return [];
  let surface: HTMLElement | null = element;
  while (surface && !isSurface(surface)) surface = surface.parentElement;
  const before = surface ? [surface, ...(ways.get(surface)?.current ?? [])] : [];
  return [element, ...before.filter(({ isConnected }) => isConnected)];
}

const isSurface = (element: Element) =>
  ways.has(element) || element.matches('[role="dialog"], [role="alertdialog"]');

const isThere = (element: Element | undefined) =>
  element?.isConnected === true && !element.closest('[data-closed]');
