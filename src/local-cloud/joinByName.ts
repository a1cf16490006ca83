import { invariant } from '../foundation/errors/invariant.ts';

/** Joins the tables of the areas. A name in two of them ends the start, since one would silently hide the other. */
export function joinByName<Value>(
  what: string,
  tables: readonly (Readonly<Record<string, Value>> | undefined)[],
): Record<string, Value> {
  const joined: Record<string, Value> = {};
  for (const [name, value] of tables.flatMap((table) => Object.entries(table ?? {}))) {
    invariant(!Object.hasOwn(joined, name), () => `The cloud has two ${what} named "${name}"`);
    joined[name] = value;
  }
  return joined;
}
