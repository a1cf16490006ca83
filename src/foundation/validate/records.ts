/** The one test for a record: any object but a list. */
export const isUnknownRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * Whether the record is plain data: made by an object literal, or without a prototype. Records of another script world
 * have a prototype of their own, which in turn has none.
 */
export function isPlainRecord(value: unknown): value is Record<string, unknown> {
  if (!isUnknownRecord(value)) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === null || Object.getPrototypeOf(prototype) === null;
}

export const isStringArray = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((item) => typeof item === 'string');

/** The members of a stored record that are text. What isn't is left out. */
export const textEntriesOf = (value: unknown): Record<string, string> =>
  Object.fromEntries(
    Object.entries(isUnknownRecord(value) ? value : {}).filter(
      (member): member is [string, string] => typeof member[1] === 'string',
    ),
  );

/** What the record itself holds under a name from outside, which may be that of a member of every object. */
export const ownMember = <Value>(record: Readonly<Record<string, Value>>, name: string): Value | undefined =>
  Object.hasOwn(record, name) ? record[name] : undefined;

/** Narrows free text to the keys of a fixed table. */
export const isKeyOf = <Table extends object>(table: Table, key: unknown): key is keyof Table & string =>
  typeof key === 'string' && Object.hasOwn(table, key);

/** Narrows a value to those of a fixed list. */
export const isOneOf = <const Value>(values: readonly Value[], value: unknown): value is Value =>
  (values as readonly unknown[]).includes(value);
