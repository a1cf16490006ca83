/** What the keys do to the highlighted row, besides choosing it. */
export interface HighlightedRow {
  /** Called with each row that is highlighted, and with undefined when none is. */
  note(value: unknown): void;
  isAny(): boolean;
  /** The action that Space runs while the row is highlighted. Call the result to unregister. */
  registerToggle(value: unknown, toggle: () => void): () => void;
  registerSubmenu(value: unknown, submenu: RowSubmenu): () => void;
  registerDisabledRow(value: unknown): () => void;
  isDisabled(value: unknown): boolean;
  /** True when there was a toggle to run. */
  toggle(): boolean;
  /** True when a submenu has opened. */
  openSubmenu(reason: 'enter' | 'arrow'): boolean;
}

export interface RowSubmenu {
  open(): void;
  /** Enter opens the submenu. Otherwise the row has an action of its own. */
  opensWithRow: boolean;
}

export function createHighlightedRow(): HighlightedRow {
  let highlighted: unknown;
  const toggles = new Map<unknown, () => void>();
  const submenus = new Map<unknown, RowSubmenu>();
  const disabled = new Map<unknown, true>();
  const register = <Entry>(entries: Map<unknown, Entry>, value: unknown, entry: Entry) => {
    entries.set(value, entry);
    return () => {
      if (entries.get(value) === entry) entries.delete(value);
    };
  };
  return {
    note(value) {
      highlighted = value;
    },
    isAny: () => highlighted !== undefined,
    registerToggle: (value, toggle) => register(toggles, value, toggle),
    registerSubmenu: (value, submenu) => register(submenus, value, submenu),
    registerDisabledRow: (value) => register(disabled, value, true),
    isDisabled: (value) => disabled.has(value),
    toggle() {
      const toggle = toggles.get(highlighted);
      toggle?.();
      return toggle !== undefined;
    },
    openSubmenu(reason) {
      const submenu = submenus.get(highlighted);
      if (!submenu || (reason === 'enter' && !submenu.opensWithRow)) return false;
      submenu.open();
      return true;
    },
  };
}
