import type { Virtualizer } from '@tanstack/react-virtual';
import { createContext, type RefObject } from 'react';
import type { Catalog } from './catalog.ts';
import type { HighlightedRow } from './highlightedRow.ts';

export interface Virtualization<Item = unknown> {
  getItemKey: (item: Item) => string | number;
  estimateSize: (item: Item) => number;
}

export type RowVirtualizer = Virtualizer<HTMLElement, HTMLElement>;

export interface OpenSubmenu {
  readonly isOpen: boolean;
  close(): void;
}

export interface SearchMenuState {
  catalog: Catalog;
  /** Typing narrows down the rows. */
  hasFilterableCatalog: boolean;
  virtualization: Virtualization | undefined;
  multiple: boolean;
  triggerRef: RefObject<HTMLButtonElement | null>;
  inputRef: RefObject<HTMLInputElement | null>;
  listRef: RefObject<HTMLDivElement | null>;
  virtualizerRef: RefObject<RowVirtualizer | null>;
  row: HighlightedRow;
  /** Called by each submenu that opens. The one before it closes. */
  noteOpenSubmenu(submenu: OpenSubmenu): void;
  noteListKeyDown(event: KeyboardEvent): void;
  clearQuery(): void;
  focusInput(): void;
  /** Tab has come to the end of the menu. */
  dismissFromTab(): void;
}

export const SearchMenuContext = createContext<SearchMenuState | null>(null);

/** A search menu is at work, such as fetching more rows. Undefined for one that never is. */
export const BusyContext = createContext<boolean | undefined>(undefined);
