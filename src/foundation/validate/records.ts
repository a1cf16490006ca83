/** The one test for a record: any object but a list. */
export const isUnknownRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Whether the record is plain data: made by an object literal, or without a prototype. */
export function isPlainRecord(value: unknown): value is Record<string, unknown> {
  if (!isUnknownRecord(value)) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

export const isStringArray = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((item) => typeof item === 'string');

/** Narrows free text to the keys of a fixed table. */
export const isKeyOf = <Table extends object>(table: Table, key: unknown): key is keyof Table & string =>
  typeof key === 'string' && Object.hasOwn(table, key);

/** Narrows a value to those of a fixed list. */
export const isOneOf = <const Value>(values: readonly Value[], value: unknown): value is Value =>
  (values as readonly unknown[]).includes(value);
