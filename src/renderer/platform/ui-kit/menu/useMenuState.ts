import { useState } from 'react';
import { type OpenChange, type OpenStateProps, useOpenState } from '../floating/useOpenState.ts';
import type { MenuState } from './menuContext.ts';

export interface MenuStateProps<Change> extends OpenStateProps<Change> {
  /** Whether the menu closes when one of its items is chosen. Each item can decide for itself. */
  closeOnSelect?: boolean | undefined;
  /** False for a menu whose actions put the focus elsewhere. */
  returnFocusOnSelect?: boolean | undefined;
}

/** What menus and context menus have in common. */
export function useMenuState<Change extends OpenChange>(
  name: string,
  { closeOnSelect, returnFocusOnSelect = true, onOpenChange, ...open }: MenuStateProps<Change>,
) {
  const [hasSelected, setHasSelected] = useState(false);
  const { allowActivation, rootProps, popupProps, anchor } = useOpenState<Change>(name, {
    ...open,
    onOpenChange(next, change) {
      onOpenChange?.(next, change);
      if (next && !change.isCanceled) setHasSelected(false);
    },
  });

  const menu: MenuState = {
    close: () => rootProps.actionsRef.current?.close(),
    closeOnSelect,
    allowActivation,
    anchor,
    noteSelection: () => setHasSelected(true),
    keepsFocus: hasSelected && !returnFocusOnSelect,
  };
  return { menu, popupProps, rootProps };
}
