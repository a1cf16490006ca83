import { foldText } from '../../../foundation/searchWords.ts';

export interface PickerEntry<Value extends string = string> {
  value: Value;
  label: string;
  /** What a search matches besides the label. */
  searchText?: string;
  /** A short text at the end of the row. */
  meta?: string;
}

/** The entries that hold every word of the query, whatever its case and accents. */
export function filterEntries<Entry extends PickerEntry>(entries: readonly Entry[], query: string): Entry[] {
  const words = foldText(query).split(/\s+/);
  return entries.filter(({ label, searchText = '' }) => {
    const searched = foldText(`${label} ${searchText}`);
    return words.every((word) => searched.includes(word));
  });
}
