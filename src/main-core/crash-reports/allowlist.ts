import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';

/** Returns the part of a value that may be kept, or undefined when there is none. */
export type Keep = (value: unknown) => unknown;

export const keepText =
  (maxLength = 256): Keep =>
  (value) =>
    typeof value === 'string' && value.length <= maxLength ? value : undefined;

export const keepNumber: Keep = (value) => (Number.isFinite(value) ? value : undefined);
export const keepFlag: Keep = (value) => (typeof value === 'boolean' ? value : undefined);

export const keepMember =
  (values: readonly string[]): Keep =>
  (value) =>
    isOneOf(values, value) ? value : undefined;

/** Rebuilds a record from the named fields alone. An empty one is left out. */
export const keepRecord =
  (fields: Readonly<Record<string, Keep>>): Keep =>
  (value) => {
    if (!isUnknownRecord(value)) return undefined;
    const kept = Object.entries(fields).flatMap(([name, keep]) => {
      const rest = Object.hasOwn(value, name) ? keep(value[name]) : undefined;
      return rest === undefined ? [] : [[name, rest]];
    });
    return kept.length > 0 ? Object.fromEntries(kept) : undefined;
  };

/** Rebuilds the first items of a list. An empty one is left out. */
export const keepList =
  (maxItems: number, keep: Keep): Keep =>
  (value) => {
    if (!Array.isArray(value)) return undefined;
    const kept = value
      .slice(0, maxItems)
      .map(keep)
      .filter((item) => item !== undefined);
    return kept.length > 0 ? kept : undefined;
  };

/** Keeps a record only if it still has all of the named fields. */
export const keepWhole =
  (keep: Keep, ...needed: readonly string[]): Keep =>
  (value) => {
    const kept = keep(value);
    return isUnknownRecord(kept) && needed.every((name) => Object.hasOwn(kept, name)) ? kept : undefined;
  };
