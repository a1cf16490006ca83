import { isPlainRecord } from '../validate/records.ts';

/**
 * Whether two plain values say the same. Instances, such as dates and byte arrays, equal only themselves: keep
 * them out of stores, or each reading counts as a change.
 */
export function structuralEquals(a: unknown, b: unknown): boolean {
  return Object.is(a, b) || (isObject(a) && isObject(b) && containersEqual(a, b));
}

/** The pairs met so far in one comparison, so that comparing containers that hold themselves comes to an end. */
type PairGuard = Map<object, Set<object>>;

/** The outermost pair goes without a guard, since most values of stores are flat. */
function containersEqual(a: object, b: object, guard?: PairGuard): boolean {
  let inner = guard;
  const equal = (x: unknown, y: unknown) =>
    Object.is(x, y) || (isObject(x) && isObject(y) && containersEqual(x, y, (inner ??= new Map())));

  if (Array.isArray(a) && Array.isArray(b)) {
    if (a.length !== b.length) return false;
    if (wasMet(a, b, guard)) return true;
    for (let index = 0; index < a.length; index++) if (!equal(a[index], b[index])) return false;
    return true;
  }
  if (a instanceof Map && b instanceof Map) {
    if (a.size !== b.size) return false;
    if (wasMet(a, b, guard)) return true;
    for (const [key, value] of a) if (!b.has(key) || !equal(value, b.get(key))) return false;
    return true;
  }
  if (a instanceof Set && b instanceof Set) return a.size === b.size && a.isSubsetOf(b);

  if (!isPlainRecord(a) || !isPlainRecord(b)) return false;
  const keys = Object.keys(a);
  if (keys.length !== Object.keys(b).length) return false;
  if (wasMet(a, b, guard)) return true;
  return keys.every((key) => Object.hasOwn(b, key) && equal(a[key], b[key]));
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

function wasMet(a: object, b: object, guard?: PairGuard): boolean {
  if (!guard) return false;
  const partners = guard.get(a);
  if (partners?.has(b)) return true;
  if (partners) partners.add(b);
  else guard.set(a, new Set([b]));
  return false;
}
