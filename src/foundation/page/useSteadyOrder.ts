import { useMemo, useState } from 'react';

/**
 * For a list whose rows the user presses, and whose order changes by itself: each item keeps its place for as long as
 * the list is there, and new ones come last. Else another one could come under a pointer that is about to press. `id`
 * is the name of the member that identifies items.
 */
export function useSteadyOrder<Id extends string, Item extends Readonly<Record<Id, string>>>(
  items: readonly Item[],
  id: Id,
): readonly Item[] {
  const [places] = useState(() => new Map<string, number>());
  return useMemo(() => {
    for (const { [id]: key } of items) if (!places.has(key)) places.set(key, places.size);
    return items.toSorted((a, b) => places.get(a[id])! - places.get(b[id])!);
  }, [items, id, places]);
}
