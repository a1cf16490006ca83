import { invariant } from './errors/invariant.ts';

type Joined<Tables extends readonly unknown[]> = Tables extends readonly [infer First, ...infer Others]
  ? (First extends undefined ? unknown : First) & Joined<Others>
  : Tables extends readonly []
    ? unknown
    : NonNullable<Tables[number]>;

/** Makes one table of several. A name in two of them ends the start, since one would silently hide the other. */
export function joinByName<const Tables extends readonly (object | undefined)[]>(
  what: string,
  tables: Tables,
): Joined<Tables> {
  const joined: Record<string, unknown> = {};
  for (const [name, value] of tables.flatMap((table) => Object.entries(table ?? {}))) {
    invariant(!Object.hasOwn(joined, name), () => `There are two ${what} named "${name}"`);
    joined[name] = value;
  }
  return joined as Joined<Tables>;
}
