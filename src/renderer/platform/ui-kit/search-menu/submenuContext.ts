import type { Menu } from '@base-ui/react/menu';
import { createContext } from 'react';

export type SubmenuContentType = 'menu' | 'search';

/** What the popup of a submenu knows about it. */
export interface SubmenuPopup {
  contentType: SubmenuContentType;
  isOpen: boolean;
  close(): void;
}

export const SubmenuPopupContext = createContext<SubmenuPopup | null>(null);

/** What a row of a search menu knows about the submenu that it opens. */
export interface SearchSubmenu extends SubmenuPopup {
  /** The popup's id, for the row's `aria-controls`. */
  contentId: string;
  handle: Menu.Handle<unknown>;
  /** Opens the submenu by a key. The next keys then act inside it. */
  openByKey(): void;
  isOpenedByKey: boolean;
  /** The row beside which the submenu stands. */
  anchor: HTMLElement | null;
  setAnchor(row: HTMLElement | null): void;
}

export const SearchSubmenuContext = createContext<SearchSubmenu | null>(null);

/** Stands around the content of a submenu that is a search menu itself. */
export const SearchContentContext = createContext<{
  isOpen: boolean;
  close(): void;
  leaveByTab(): void;
} | null>(null);
