/** Makes each value once and keeps it, as long as all that are kept fit. The least recently used ones go first. */
export function createRecentlyUsed<T extends object>(
  capacity: number,
  sizeOf: (value: T) => number = () => 1,
) {
  const kept = new Map<string, T>();
  let size = 0;
  return (key: string, make: () => T): T => {
    const known = kept.get(key);
    if (known) {
      kept.delete(key);
      kept.set(key, known);
      return known;
    }
    const made = make();
    kept.set(key, made);
    size += sizeOf(made);
    for (const [oldest, value] of kept) {
      if (size <= capacity) break;
      kept.delete(oldest);
      size -= sizeOf(value);
    }
    return made;
  };
}
