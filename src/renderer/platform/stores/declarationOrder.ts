export interface OrderedDeclaration {
  name: string;
  dependencies?: readonly string[];
}

export class StoreDeclarationError extends Error {
  constructor(message: string) {
    super(message);
    this.name = 'StoreDeclarationError';
  }
}

const byCodeUnits = (a: string, b: string) => (a < b ? -1 : Number(a > b));

/** Each store after those that it needs; otherwise by name, so that a page always builds alike. */
export function orderStoreDeclarations<D extends OrderedDeclaration>(declarations: readonly D[]): D[] {
  const byName = new Map<string, D>();
  for (const declaration of declarations) {
    const { name } = declaration;
    if (byName.has(name)) throw new StoreDeclarationError(`two stores declare the name "${name}"`);
    byName.set(name, declaration);
  }
  for (const { name, dependencies = [] } of declarations)
    for (const needed of dependencies)
      if (!byName.has(needed))
        throw new StoreDeclarationError(`store "${name}" depends on "${needed}", which is not declared`);

  const remaining = declarations.toSorted((a, b) => byCodeUnits(a.name, b.name));
  const placed = new Set<string>();
  const ordered: D[] = [];
  while (remaining.length > 0) {
    const index = remaining.findIndex(({ dependencies = [] }) =>
      dependencies.every((name) => placed.has(name)),
    );
    const [next] = index < 0 ? [] : remaining.splice(index, 1);
    if (!next)
      throw new StoreDeclarationError(`store dependency cycle: ${describeStoreCycle(remaining, placed)}`);
    placed.add(next.name);
    ordered.push(next);
  }
  return ordered;
}

/** Names one cycle among stores that can't be built. They come sorted by name. */
function describeStoreCycle(remaining: readonly OrderedDeclaration[], placed: ReadonlySet<string>): string {
  const needs = new Map(
    remaining.map(({ name, dependencies = [] }) => [name, dependencies.toSorted(byCodeUnits)]),
  );
  const walk = (name: string, path: readonly string[]): string[] | null => {
    const start = path.indexOf(name);
    if (start >= 0) return [...path.slice(start), name];
    for (const needed of needs.get(name) ?? []) {
      const cycle = placed.has(needed) ? null : walk(needed, [...path, name]);
      if (cycle) return cycle;
    }
    return null;
  };
  const names = [...needs.keys()];
  const cycle = names.reduce<string[] | null>((found, name) => found ?? walk(name, []), null);
  return (cycle ?? names).join(' → ');
}
