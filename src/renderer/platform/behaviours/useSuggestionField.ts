import { type ChangeEvent, type KeyboardEvent, type MouseEvent, useId, useState } from 'react';
import { isComposingKey } from '../input/composingKey.ts';

export interface SuggestionFieldOptions<Row> {
  isOpen: boolean;
  setOpen(isOpen: boolean): void;
  rows: readonly Row[];
  keyOf(row: Row): string;
  /** The row that Enter picks before the user has moved to another. */
  best?: Row | undefined;
  onType(typed: string): void;
  onPick(row: Row): void;
  /** Gets a key that the list has no use for. Returns whether it has used the key. */
  onOtherKey?(key: string): boolean;
}

/** A text field with suggestions below it. The field keeps the focus, and its keys walk through the list. */
export function useSuggestionField<Row>(options: SuggestionFieldOptions<Row>) {
  const { isOpen, setOpen, rows, keyOf, best, onType, onPick, onOtherKey } = options;
  const listId = useId();
  const [activeKey, setActiveKey] = useState<string | null>(null);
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
    listProps: { id: listId, role: 'listbox', onMouseDown: keepFocusInField },
    optionProps: (row: Row) => ({
      id: idOf(row),
      role: 'option',
      tabIndex: -1,
      'aria-selected': row === active,
      onMouseMove: () => setActiveKey(keyOf(row)),
      onClick: () => pick(row),
    }),
  } as const;
}

/** For elements around the list, such as a button that tries again. */
export const keepFocusInField = (event: MouseEvent) => event.preventDefault();
