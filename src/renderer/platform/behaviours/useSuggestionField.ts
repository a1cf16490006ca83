import { type ChangeEvent, type KeyboardEvent, type MouseEvent, useId, useRef, useState } from 'react';
import { isComposingKey } from '../input/composingKey.ts';

/** Nobody sees what has come under the pointer, and then presses it, in less. */
const LOOK_MS = 500;
/** The wheel brings other rows to the pointer, which may take a moment, and whoever turns it sees them. */
const SCROLL_MS = 1000;

export interface SuggestionFieldOptions<Row> {
  isOpen: boolean;
  setOpen(isOpen: boolean): void;
  rows: readonly Row[];
  keyOf(row: Row): string;
  /** What Enter takes before the user has walked to a row. */
  best?: Row | undefined;
  onType(typed: string): void;
  onPick(row: Row): void;
  /** Tells whether it has used a key that the list has no use for. */
  onOtherKey?(key: string): boolean;
}

/** A text field with suggestions below it. The field keeps the focus, and its keys walk through the list. */
export function useSuggestionField<Row>(options: SuggestionFieldOptions<Row>) {
  const { isOpen, setOpen, rows, keyOf, best, onType, onPick, onOtherKey } = options;
  const listId = useId();
  const [activeKey, setActiveKey] = useState<string | null>(null);
  /** When a row came to a pointer that nobody has moved since, such as by a late answer. */
  const cameAtMs = useRef(-Infinity);
  const scrolledAtMs = useRef(-Infinity);
  const active = rows.find((row) => keyOf(row) === activeKey) ?? best;
  const idOf = (row: Row) => `${listId}-${keyOf(row)}`;

  const close = () => {
    setOpen(false);
    setActiveKey(null);
  };
  const pick = (row: Row) => {
    close();
    onPick(row);
  };
  const walk = (step: 1 | -1) => {
    setOpen(true);
    const from = isOpen && active ? rows.indexOf(active) : Math.min(-step, 0);
    const next = rows.at((from + step) % rows.length);
    setActiveKey(next ? keyOf(next) : null);
    if (next) document.getElementById(idOf(next))?.scrollIntoView({ block: 'nearest' });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (isComposingKey(event.nativeEvent)) return;
    if (event.key === 'ArrowDown' || event.key === 'ArrowUp') walk(event.key === 'ArrowDown' ? 1 : -1);
    else if (event.key === 'Enter' && isOpen && active) pick(active);
    else if (event.key === 'Escape' && isOpen) close();
    else if (!onOtherKey?.(event.key)) return;
    event.preventDefault();
    event.stopPropagation();
  };

  return {
    close,
    fieldProps: {
      role: 'combobox',
      'aria-autocomplete': 'list',
      'aria-expanded': isOpen,
      'aria-controls': isOpen ? listId : undefined,
      'aria-activedescendant': isOpen && active ? idOf(active) : undefined,
      spellCheck: false,
      onChange(event: ChangeEvent<HTMLInputElement>) {
        onType(event.target.value);
        setActiveKey(null);
        setOpen(true);
      },
      onClick: () => setOpen(true),
      onBlur: close,
      onKeyDown,
    },
    listProps: {
      id: listId,
      role: 'listbox',
      onMouseDown: keepFocusInField,
      onWheel({ timeStamp }: MouseEvent) {
        scrolledAtMs.current = timeStamp;
      },
    },
    optionProps: (row: Row) => ({
      id: idOf(row),
      role: 'option',
      tabIndex: -1,
      'aria-selected': row === active,
      onMouseOver({ timeStamp }: MouseEvent) {
        if (timeStamp - scrolledAtMs.current > SCROLL_MS) cameAtMs.current = timeStamp;
      },
      onMouseMove() {
        cameAtMs.current = -Infinity;
        setActiveKey(keyOf(row));
      },
      onClick({ detail: clicks, timeStamp }: MouseEvent) {
        if (clicks === 0 || timeStamp - cameAtMs.current > LOOK_MS) pick(row);
      },
    }),
  } as const;
}

/** For what stands around the list, such as a button that tries again. */
export const keepFocusInField = (event: MouseEvent) => event.preventDefault();
