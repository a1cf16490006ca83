import type { JsonValue } from '../../../foundation/validate/json.ts';
import { isPlainRecord } from '../../../foundation/validate/records.ts';

export interface CanonicalJson {
  readonly text: string;
  /** Frozen, and without what the text leaves out. */
  readonly value: JsonValue;
}

/** Gives equal values the same text. Null for a value that holds something other than plain data. */
export const canonicalJson = (value: unknown): CanonicalJson | null => canonicalOf(value, new Set());

/** `enclosing` are the containers around the value: one that holds itself has no text. */
function canonicalOf(value: unknown, enclosing: Set<object>): CanonicalJson | null {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return scalar(value);
  // Negative zero is written like zero, so it has to be zero.
  if (typeof value === 'number') return Number.isFinite(value) ? scalar(value || 0) : null;
  if (typeof value !== 'object' || enclosing.has(value)) return null;
  if (Object.getOwnPropertySymbols(value).length > 0) return null;
  enclosing.add(value);
  const result = Array.isArray(value) ? listOf(value, enclosing) : recordOf(value, enclosing);
  enclosing.delete(value);
  return result;
}

const scalar = (value: string | number | boolean | null) => ({ text: JSON.stringify(value), value });

function listOf(list: readonly unknown[], enclosing: Set<object>): CanonicalJson | null {
  const items: CanonicalJson[] = [];
  // Counts missing elements too, which `map` would skip.
  for (const item of list) {
    const canonical = canonicalOf(item === undefined ? null : item, enclosing);
    if (!canonical) return null;
    items.push(canonical);
  }
  return {
    text: `[${items.map(({ text }) => text).join()}]`,
    value: Object.freeze(items.map(({ value }) => value)),
  };
}

function recordOf(record: object, enclosing: Set<object>): CanonicalJson | null {
  if (!isPlainRecord(record)) return null;
  const members: [string, CanonicalJson][] = [];
  for (const key of Object.keys(record).sort()) {
    if (record[key] === undefined) continue;
    const canonical = canonicalOf(record[key], enclosing);
    if (!canonical) return null;
    members.push([key, canonical]);
  }
  return {
    text: `{${members.map(([key, { text }]) => `${JSON.stringify(key)}:${text}`).join()}}`,
    // `fromEntries` defines the members, so "__proto__" is a key like any other.
    value: Object.freeze(Object.fromEntries(members.map(([key, { value }]) => [key, value]))),
  };
}
