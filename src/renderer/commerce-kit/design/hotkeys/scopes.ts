export const globalScope = 'global';

export interface ScopeActivation {
  scope: string;
  parent: string;
  /** Outside scopes that an exclusive activation leaves alone. Null when it isn't exclusive. */
  allow: readonly string[] | null;
  order: number;
}

export interface ScopesState {
  /** Lowest precedence first. */
  active: readonly string[];
  exclusive: string | null;
  allowed: readonly string[];
  suspended: readonly string[];
}

export const noScopes: ScopesState = { active: [], exclusive: null, allowed: [], suspended: [] };

/** What was activated last comes first, and within it a child comes before its parent. */
export function arrangeScopes(activations: readonly ScopeActivation[]): ScopesState {
  const inOrder = activations.toSorted((one, other) => one.order - other.order);
  const scopes = new Map(inOrder.map(({ scope, parent, order }) => [scope, { parent, order }]));

  /** The scope and its ancestors, as far up as they are active. A circle ends where it began. */
  const lineOf = (scope: string) => {
    const line: string[] = [];
    for (
      let at: string | undefined = scope;
      at !== undefined && !line.includes(at);
      at = scopes.get(at)?.parent
    )
      if (scopes.has(at)) line.push(at);
      else break;
    return line;
  };
  const lines = new Map([...scopes.keys()].map((scope) => [scope, lineOf(scope)]));
  const isWithin = (scope: string, outer: string) => lines.get(scope)?.includes(outer) ?? false;
  const subtreeOrder = (scope: string) =>
    Math.min(...[...scopes].filter(([other]) => isWithin(other, scope)).map(([, { order }]) => order));

  const active = [...scopes]
    .map(([scope, { order }]) => ({
      scope,
      order,
      first: subtreeOrder(scope),
      depth: lines.get(scope)!.length,
    }))
    .sort((one, other) => one.first - other.first || one.depth - other.depth || one.order - other.order)
    .map(({ scope }) => scope);

  const exclusive = inOrder
    .filter(({ allow }) => allow !== null)
    .toSorted((one, other) => active.indexOf(one.scope) - active.indexOf(other.scope))
    .at(-1);
  if (!exclusive?.allow) return { ...noScopes, active };
  const outside = [globalScope, ...active].filter((scope) => !isWithin(scope, exclusive.scope));
  const allowed = exclusive.allow.filter((scope) => !isWithin(scope, exclusive.scope));
  return {
    active,
    exclusive: exclusive.scope,
    allowed,
    suspended: outside.filter((scope) => !allowed.includes(scope)),
  };
}

/** Also for a scope that nobody has activated. */
export const isSuspendedBy = (
  { active, exclusive, allowed, suspended }: ScopesState,
  scope: string,
): boolean =>
  exclusive !== null && !allowed.includes(scope) && (suspended.includes(scope) || !active.includes(scope));
