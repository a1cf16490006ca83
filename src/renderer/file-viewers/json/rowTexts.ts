import { type JsonRow, MOST_CHARACTERS } from './flatten.ts';

/** What surely takes more than a line, whatever the window. */
const LONG = 600;

export const leafText = (value: string | number | boolean | null): string =>
  typeof value === 'string' && value.length > MOST_CHARACTERS
    ? `${JSON.stringify(value.slice(0, MOST_CHARACTERS)).slice(0, -1)}…`
    : JSON.stringify(value);

/** What a row says on its line, or null where it is long. Only its length and its letters matter. */
export function oneLineTextOf(row: JsonRow): string | null {
  if (row.kind === 'more') return `${row.hiddenCount} more    `;
  const name = row.name === null ? '' : `${row.name}: `;
  if (name.length > LONG) return null;
  if (row.kind === 'container') return `${name}${row.isList ? '[' : '{'} ${row.childCount}    ]`;
  if (typeof row.value === 'string' && row.value.length > LONG) return null;
  return name + leafText(row.value);
}
