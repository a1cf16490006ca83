import { type KeyboardEvent, useCallback, useEffect, useRef, useState } from 'react';
import { createActivationGate } from '../../../../foundation/page/activationGate.ts';
import { isKeyHandled, noteUnusedEscape, markKeyHandled } from '../../input/unusedEscape.ts';
import { topSurface } from '../../overlays/openStack.ts';
import { useOpenSurface } from '../../overlays/openSurfaces.ts';
import { useControllableState } from '../state/useControllableState.ts';
import { openLayers } from './openLayers.ts';
import { placeAsOpened } from './placeAsOpened.ts';
import { usePopupFocusReturn } from './usePopupFocusReturn.ts';

/** Why a popup opens or closes. Handlers can cancel it. */
export interface OpenChange {
  reason: string;
  event: Event;
  trigger: Element | undefined;
  cancel(): void;
  allowPropagation(): void;
  isCanceled: boolean;
}

export interface OpenStateProps<Change> {
  open?: boolean | undefined;
  defaultOpen?: boolean | undefined;
  onOpenChange?: ((isOpen: boolean, change: Change) => void) | undefined;
}

/** For the element that holds the popup. */
export interface PopupProps extends Partial<typeof popupEvents> {
  ref: (popup: HTMLElement | null) => void | (() => void);
  'data-block-global-shortcuts': string | undefined;
  /** For all popups but submenus, which give the focus to their own row. */
  finalFocus(): HTMLElement | boolean;
}

/** Whether a popup is open, and its place among all that are. */
export function useOpenState<Change extends OpenChange>(
  name: string,
  { open, defaultOpen = false, onOpenChange }: OpenStateProps<Change>,
) {
  const [isOpen, setIsOpen] = useControllableState(open, defaultOpen, undefined, name);
  const actionsRef = useRef<{ close(): void; unmount(): void }>(null);
  const popupRef = useRef<HTMLElement>(null);
  const [anchor, setAnchor] = useState<ReturnType<typeof placeAsOpened>>();
  const joinStack = useOpenSurface(isOpen);
  const { noteTrigger, noteWay, finalFocus } = usePopupFocusReturn(isOpen, popupRef, defaultOpen);

  const [gate] = useState(createActivationGate);
  useEffect(() => (isOpen ? gate.watch(document) : undefined), [gate, isOpen]);

  useEffect(() => (isOpen ? openLayers.register(() => actionsRef.current?.close()) : undefined), [isOpen]);

  const attachPopup = useCallback(
    (popup: HTMLElement | null) => {
      popupRef.current = popup;
      if (popup) noteWay(popup);
      return joinStack(popup);
    },
    [joinStack, noteWay],
  );

  const popupProps: PopupProps = { ref: attachPopup, ...popupEvents, ...shortcutBlock(isOpen), finalFocus };
  return {
    isOpen,
    allowActivation: gate.allows,
    popupRef,
    popupProps,
    anchor,
    /** For the primitive's root. */
    rootProps: {
      open: isOpen,
      actionsRef,
      onOpenChange(next: boolean, change: Change) {
        if (isForAnother(change, popupRef.current)) {
          change.cancel();
          change.allowPropagation();
          return;
        }
        if (change.reason === 'outside-press' && !gate.allows()) change.cancel();
        else onOpenChange?.(next, change);
        if (change.isCanceled) return;
        if (change.reason === 'escape-key') markKeyHandled(change.event);
        if (next) {
          noteTrigger(change.trigger);
          setAnchor(placeAsOpened(change.trigger));
        }
        setIsOpen(next);
      },
    },
  };
}

const popupEvents = {
  onKeyDownCapture(event: KeyboardEvent<HTMLElement>) {
    // A row that can't be chosen any more marks each key as handled, and the popup would stay.
    if (event.key === 'Escape' && (event.target as Element).matches('[aria-disabled="true"]'))
      noteUnusedEscape(event.nativeEvent);
  },
};

/**
 * Escape only closes the topmost popup, even when the focus is in one below it. A press on the edit menu or beside it
 * leaves the popups below open: the menu belongs to none of them, but maybe to a field in one.
 */
function isForAnother({ reason, event }: OpenChange, popup: HTMLElement | null): boolean {
  const top = topSurface();
  if (reason === 'outside-press') return top !== popup && top?.dataset.component === 'edit-menu';
  return reason === 'escape-key' && (isKeyHandled(event) || top !== popup);
}

/** Keeps the page's own shortcut on Escape from running while the key closes a popup. */
export const shortcutBlock = (isOpen: boolean) => ({
  'data-block-global-shortcuts': isOpen ? 'Escape' : undefined,
});
