import { errorClassOf } from '../errors/errorText.ts';
import { redactedErrorMessage } from '../errors/redactPaths.ts';

const DEEPEST_LEVEL = 4;
const MOST_ITEMS = 50;
const LONGEST_TEXT = 2000;

/** One line for a person to read. An object that `seen` holds already is only marked. */
export function formatLogValue(value: unknown, seen: Set<object>, level = 0): string {
  // Quoted texts can't pass for other fields, nor steer the terminal.
  if (typeof value === 'string') return JSON.stringify(cut(value));
  if (typeof value === 'function') return '[function]';
  if (typeof value !== 'object' || value === null) return String(value);
  if (seen.has(value)) return '[repeated]';
  seen.add(value);
  if (value instanceof Error) return formatError(value, seen, level);
  if (value instanceof Date) return String(value.getTime());
  if (level >= DEEPEST_LEVEL) return Array.isArray(value) ? '[…]' : '{…}';

  const format = (item: unknown) => formatLogValue(item, seen, level + 1);
  if (Array.isArray(value)) return `[${joined(value, format)}]`;
  return `{${joined(Object.entries(value), ([name, item]) => `${name}: ${format(item)}`)}}`;
}

function formatError(error: Error, seen: Set<object>, level: number): string {
  const text = `${errorClassOf(error)}: ${cut(redactedErrorMessage(error))}`;
  return error.cause === undefined
    ? text
    : `${text} (cause: ${formatLogValue(error.cause, seen, level + 1)})`;
}

function joined<Item>(items: readonly Item[], format: (item: Item) => string): string {
  const shown = items.slice(0, MOST_ITEMS).map(format);
  if (items.length > shown.length) shown.push(`… ${items.length - shown.length} more`);
  return shown.join(', ');
}

const cut = (text: string) => (text.length > LONGEST_TEXT ? `${text.slice(0, LONGEST_TEXT)}…` : text);
