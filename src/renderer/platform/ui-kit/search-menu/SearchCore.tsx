import { Combobox as Primitive } from '@base-ui/react/combobox';
import { type ReactNode, type RefObject, useLayoutEffect, useReducer, useRef, useState } from 'react';
import { useControllableState } from '../state/useControllableState.ts';
import { type Catalog, entriesOf } from './catalog.ts';
import { createHighlightedRow } from './highlightedRow.ts';
import { createKeyRepress } from './keyRepress.ts';
import {
  type OpenSubmenu,
  type RowVirtualizer,
  SearchMenuContext,
  type Virtualization,
} from './searchMenuContext.ts';

/** What is chosen. A menu of actions has no use for it. */
type Choice<Item> =
  | {
      multiple?: false;
      value?: Item | null;
      defaultValue?: Item | null;
      onValueChange?: (value: Item | null) => void;
    }
  | {
      /** Several rows can be chosen, and the menu stays open meanwhile. */
      multiple: true;
      value?: readonly Item[];
      defaultValue?: readonly Item[];
      onValueChange?: (value: Item[]) => void;
    };

export type SearchCoreProps<Item> = Choice<Item> & {
  catalog: Catalog<Item>;
  /** The text that typing is compared with, for items that aren't texts themselves. */
  getLabel?: (item: Item) => string;
  /** Null for a catalog that already holds only what fits the typed text. */
  filter?: ((item: Item, query: string) => boolean) | null;
  query?: string;
  onQueryChange?: (query: string) => void;
  /** For catalogs of hundreds of rows: draws only those in sight. */
  virtualization?: Virtualization<Item>;
  children: ReactNode;
};

type CoreProps<Item> = SearchCoreProps<Item> & {
  open: boolean;
  onOpenChange: (isOpen: boolean, change: Primitive.Root.OpenChangeEventDetails) => void;
  actionsRef?: RefObject<Primitive.Root.Actions | null>;
  leaveByTab?: () => void;
};

/** The list behind a search menu: what it holds, what is typed and what is highlighted. */
export function SearchCore<Item>({
  catalog,
  getLabel,
  filter,
  query: ownQuery,
  onQueryChange,
  virtualization,
  children,
  open,
  onOpenChange,
  actionsRef,
  leaveByTab,
  ...choice
}: CoreProps<Item>) {
  const [query, setQuery] = useControllableState(ownQuery, '', onQueryChange, 'SearchMenu.Root');
  const [, requestCommit] = useReducer((commits: number) => commits + 1, 0);
  const [row] = useState(createHighlightedRow);
  const [repress] = useState(() => createKeyRepress(requestCommit));
  useLayoutEffect(() => repress.afterCommit());

  const inputRef = useRef<HTMLInputElement>(null);
  const listRef = useRef<HTMLDivElement>(null);
  const triggerRef = useRef<HTMLButtonElement>(null);
  const virtualizerRef = useRef<RowVirtualizer>(null);
  const lastSubmenu = useRef<OpenSubmenu>(null);
  // The field would keep the focus until the list has faded out, and further typing would open the list again.
  useLayoutEffect(() => {
    if (!open && document.activeElement === inputRef.current)
      triggerRef.current?.focus({ preventScroll: true });
  }, [open]);
  const { multiple = false, value, defaultValue, onValueChange } = choice;
  const isPicker = value !== undefined || defaultValue !== undefined || onValueChange !== undefined;

  const highlight = (item: unknown, details: Primitive.Root.HighlightEventDetails) => {
    row.note(item);
    if (item === undefined) return;
    if (details.reason === 'keyboard' && row.isDisabled(item)) repress.passOver(details.index);
    if (details.reason !== 'pointer') virtualizerRef.current?.scrollToIndex(details.index);
  };
  const state = {
    catalog,
    hasFilterableCatalog: filter !== null,
    virtualization: virtualization as Virtualization | undefined,
    multiple,
    inputRef,
    listRef,
    triggerRef,
    virtualizerRef,
    row,
    noteOpenSubmenu(submenu: OpenSubmenu) {
      const last = lastSubmenu.current;
      if (last !== submenu && last?.isOpen) last.close();
      lastSubmenu.current = submenu;
    },
    noteListKeyDown: repress.noteKeyDown,
    clearQuery: () => setQuery(''),
    focusInput: () => inputRef.current?.focus({ preventScroll: true }),
    dismissFromTab() {
      if (leaveByTab) return leaveByTab();
      // From the trigger, the browser goes on to the next element.
      triggerRef.current?.focus();
      actionsRef?.current?.close();
    },
  };
  return (
    <SearchMenuContext value={state}>
      <Primitive.Root
        {...(isPicker ? (choice as object) : { multiple, value: multiple ? [] : null })}
        {...{ open, actionsRef }}
        items={entriesOf(catalog)}
        filter={filter}
        itemToStringLabel={getLabel}
        virtualized={virtualization !== undefined}
        inputValue={query}
        onInputValueChange={setQuery}
        // Highlights the first match as soon as something is typed. Before that, no row stands out.
        autoHighlight
        onItemHighlighted={highlight}
        onOpenChange={onOpenChange}
      >
        {children}
      </Primitive.Root>
    </SearchMenuContext>
  );
}
