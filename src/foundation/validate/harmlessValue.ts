/** Honest data has some twenty levels. Code that copies, compares or writes out a value calls itself for each. */
const MOST_LEVELS = 100;

/** With such a member, a record can't be made into text: even `join` throws. The other changes a copy's prototype. */
const isTrap = (name: string) => name === 'toString' || name === '__proto__';

/**
 * Takes out of decoded JSON what breaks even code that only passes it on: members named `toString` or `__proto__`,
 * endless nesting, and halves of surrogate pairs, which no address can hold. An honest value comes back as it is.
 */
export const harmlessValue = (value: unknown): unknown =>
  isHarmless(value, MOST_LEVELS) ? value : disarm(value, MOST_LEVELS);

/** Nearly all values are harmless, so this makes no copy. */
function isHarmless(value: unknown, levels: number): boolean {
  if (typeof value === 'string') return value.isWellFormed();
  if (typeof value !== 'object' || value === null) return true;
  if (levels === 0) return false;
  if (Array.isArray(value)) return value.every((item) => isHarmless(item, levels - 1));
  for (const name in value)
    if (isTrap(name) || !isHarmless(value[name as keyof typeof value], levels - 1)) return false;
  return true;
}

function disarm(value: unknown, levels: number): unknown {
  if (typeof value === 'string') return value.toWellFormed();
  if (typeof value !== 'object' || value === null) return value;
  if (levels === 0) return null;
  if (Array.isArray(value)) return value.map((item) => disarm(item, levels - 1));
  const members = Object.entries(value).filter(([name]) => !isTrap(name));
  return Object.fromEntries(members.map(([name, member]) => [name, disarm(member, levels - 1)]));
}
