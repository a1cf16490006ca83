const HOLDABLE = new Set(['control', 'alt', 'meta']);

/**
 * Whether every other application can do without these keys, written as "Control+Alt+Space": a letter that is taken
 * alone, or with Shift, could no longer be typed anywhere.
 */
export function isGlobalShortcut(keys: string): boolean {
  const names = keys.toLowerCase().split('+');
  const key = names.pop() ?? '';
  if (key === '' || HOLDABLE.has(key) || key === 'shift') return false;
  if (!names.every((name) => HOLDABLE.has(name) || name === 'shift')) return false;
  return /^f\d{1,2}$/.test(key) || names.some((name) => HOLDABLE.has(name));
}
