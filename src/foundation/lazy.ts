/** Makes the value on the first call and keeps it. A factory that throws is asked again. */
export function lazy<T>(make: () => T): () => T {
  let made: { value: T } | undefined;
  return () => (made ??= { value: make() }).value;
}
