import { structuralEquals } from './structuralEquals.ts';

/**
 * For a value that is saved as a whole. Each part that the user has left as it is in all of `known` is taken from
 * `newest`, since somebody else may have changed it.
 */
export function mergeEdits<Parts extends object>(
  edited: Parts,
  known: readonly Parts[],
  newest: Parts,
): Parts {
  const merged = { ...edited };
  for (const part of Object.keys(edited) as (keyof Parts)[])
    if (known.every((one) => structuralEquals(edited[part], one[part]))) merged[part] = newest[part];
  return merged;
}
