export interface PickerEntry<Value extends string = string> {
  value: Value;
  label: string;
  /** What a search matches besides the label. */
  searchText?: string;
  /** A short text at the end of the row. */
  meta?: string;
}

const folded = (text: string) =>
  text
    .normalize('NFD')
    .replace(/\p{Mark}/gu, '')
    .toLowerCase();

/** Those that hold every word of the query, whatever its case and accents. */
export function filterEntries<Entry extends PickerEntry>(entries: readonly Entry[], query: string): Entry[] {
  const words = folded(query).split(/\s+/);
  return entries.filter(({ label, searchText = '' }) => {
    const searched = folded(`${label} ${searchText}`);
    return words.every((word) => searched.includes(word));
  });
}
