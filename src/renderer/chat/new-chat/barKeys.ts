/** Where the highlight stands: on a row, or on the footer below the rows. */
export type Highlight = number | 'footer';

export interface BarState {
  query: string;
  chipCount: number;
  isBusy: boolean;
  isListOpen: boolean;
  isNested: boolean;
  hasFooter: boolean;
  /** For each row, whether it can be chosen. */
  selectable: readonly boolean[];
  highlight: Highlight;
  /** The highlighted row can become a chip. */
  canAdd: boolean;
}

export type BarCommand =
  | { kind: 'highlight'; at: Highlight }
  | { kind: 'pick'; index: number }
  | { kind: 'ignore' | 'open-list' | 'close-list' | 'footer' | 'add' | 'remove-last' | 'enter' }
  | { kind: 'clear-query' | 'leave-nested' | 'close' };

type Key = Pick<KeyboardEvent, 'key' | 'code' | 'metaKey' | 'ctrlKey' | 'shiftKey' | 'altKey'>;

export const QUICK_PICK_LIMIT = 9;

function moved({ highlight, selectable, hasFooter }: BarState, isDown: boolean): Highlight {
  if (highlight === 'footer')
    return isDown || !selectable.includes(true) ? 'footer' : selectable.lastIndexOf(true);
  const next = isDown
    ? selectable.indexOf(true, highlight + 1)
    : selectable.slice(0, Math.max(0, highlight)).lastIndexOf(true);
  if (next >= 0) return next;
  return isDown && hasFooter ? 'footer' : highlight;
}

/** What a key in the "To:" field does. Null leaves it to the field. */
export function barCommandOf(event: Key, bar: BarState, { isMac }: { isMac: boolean }): BarCommand | null {
  const { key, metaKey, ctrlKey, shiftKey, altKey } = event;
  const { query, isListOpen, isNested, highlight } = bar;
  // Reads the key's place, since some layouts have their digits behind Shift.
  const digit = /^Digit([1-9])$/.exec(event.code)?.[1];
  if (digit && (isMac ? metaKey : ctrlKey) && !shiftKey && !altKey) {
    const index = Number(digit) - 1;
    const picks = !bar.isBusy && !isNested && isListOpen && bar.selectable[index];
    return picks ? { kind: 'pick', index } : { kind: 'ignore' };
  }
  if (bar.isBusy) return null;

  if (key === 'ArrowDown' || key === 'ArrowUp')
    return isListOpen ? { kind: 'highlight', at: moved(bar, key === 'ArrowDown') } : { kind: 'open-list' };
  if (key === 'Enter') return { kind: highlight === 'footer' && isListOpen ? 'footer' : 'enter' };
  if (key === 'Escape') {
    if (query !== '') return { kind: 'clear-query' };
    if (isNested) return { kind: 'leave-nested' };
    return { kind: isListOpen ? 'close-list' : 'close' };
  }
  if (key === 'Backspace' && query === '') {
    if (isNested) return { kind: 'leave-nested' };
    return bar.chipCount > 0 ? { kind: 'remove-last' } : null;
  }
  const adds = (key === 'Tab' && !shiftKey) || (key === ',' && !metaKey && !ctrlKey);
  return adds && !isNested && isListOpen && bar.canAdd ? { kind: 'add' } : null;
}
