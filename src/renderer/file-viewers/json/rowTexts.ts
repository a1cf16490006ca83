import type { Texts } from '../../../foundation/messages/texts.ts';
import { text } from './messages.ts';
import { type JsonLeaf, type JsonRow, MOST_CHARACTERS } from './flatten.ts';

/** A text of this length surely takes more than one line, whatever the window. */
const LONG = 600;

function leafText(value: JsonLeaf): string {
  if (typeof value === 'string' && value.length > MOST_CHARACTERS)
    return `${JSON.stringify(value.slice(0, MOST_CHARACTERS)).slice(0, -1)}…`;
  return typeof value === 'object' && value !== null ? value.digits : JSON.stringify(value);
}

/** What a row says beside its name. */
export function valueTextOf(row: JsonRow, say: Texts['say']): string {
  if (row.kind === 'leaf') return leafText(row.value);
  if (row.kind === 'more') return say(text.more, { count: row.hiddenCount });
  return say(row.isList ? text.listSize : text.objectSize, { count: row.childCount });
}

/** What a row says on its line, or null where it is long. Only its length and its letters matter. */
export function oneLineTextOf(row: JsonRow): string | null {
  if (row.kind === 'more') return `${row.hiddenCount} more    `;
  const name = row.name === null ? '' : `${row.name}: `;
  if (name.length > LONG) return null;
  if (row.kind === 'container') return `${name}${row.isList ? '[' : '{'} ${row.childCount}    ]`;
  if (typeof row.value === 'string' && row.value.length > LONG) return null;
  return name + leafText(row.value);
}
