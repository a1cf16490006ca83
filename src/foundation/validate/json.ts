import { isPlainRecord, isUnknownRecord } from './records.ts';

export type JsonValue =
  string | number | boolean | null | readonly JsonValue[] | { readonly [key: string]: JsonValue };

/** Absent for a text that is no JSON, which `null` can't stand for. */
export function parseJsonOrUndefined(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** For values without cycles, such as decoded ones. */
export function isJsonValue(value: unknown): value is JsonValue {
  if (typeof value === 'number') return Number.isFinite(value);
  if (Array.isArray(value)) return value.every(isJsonValue);
  if (isUnknownRecord(value)) return Object.values(value).every(isJsonValue);
  return value === null || typeof value === 'string' || typeof value === 'boolean';
}

/** Compares by content. A key without a value counts as missing, as it does once the record is written as JSON. */
export function areJsonValuesEqual(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true;
  if (Array.isArray(one))
    return (
      Array.isArray(other) &&
      one.length === other.length &&
      one.every((item, index) => areJsonValuesEqual(item, other[index]))
    );
  if (!isPlainRecord(one) || !isPlainRecord(other)) return false;
  const keys = presentKeys(one);
  return (
    keys.length === presentKeys(other).length &&
    keys.every((key) => Object.hasOwn(other, key) && areJsonValuesEqual(one[key], other[key]))
  );
}

const presentKeys = (record: Record<string, unknown>): string[] =>
  Object.keys(record).filter((key) => record[key] !== undefined);
