import { isUnknownRecord } from '../../foundation/validate/records.ts';

/** Null elements of lists stay. When nothing is removed, the very same value comes back. */
export function dropNullFields(value: unknown): { value: unknown; removed: boolean } {
  const dropped = withoutNullFields(value);
  return { value: dropped, removed: !Object.is(dropped, value) };
}

function withoutNullFields(value: unknown): unknown {
  if (Array.isArray(value)) {
    const items = value.map(withoutNullFields);
    return items.every((item, index) => Object.is(item, value[index])) ? value : items;
  }
  if (!isUnknownRecord(value)) return value;
  const fields = Object.entries(value).map(([name, field]) => [name, withoutNullFields(field)] as const);
  if (fields.every(([name, field]) => field !== null && Object.is(field, value[name]))) return value;
  return Object.fromEntries(fields.filter(([, field]) => field !== null));
}
