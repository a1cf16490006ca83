/**
 * Changes that show at once, by key, laid over what their source said last. So one that fails undoes only itself, and
 * the answer to an earlier one hides no later one.
 */
export interface PendingChanges<Value, Change> {
  /** The source's value with the changes that are on their way. `known` stands in until the source has given one. */
  over(key: string, known: Value): Value;
  /** Takes the value that the source has given. */
  confirm(key: string, value: Value): void;
  /**
   * Returns a function that ends the change, whatever came of it. `known` is the value that shows without the change.
   */
  begin(key: string, change: Change, known: Value): () => void;
  clear(): void;
}

export function createPendingChanges<Value, Change>(
  apply: (value: Value, change: Change) => Value,
): PendingChanges<Value, Change> {
  const confirmed = new Map<string, Value>();
  const pending = new Map<string, readonly Change[]>();
  const pendingOf = (key: string) => pending.get(key) ?? [];
  const confirmedOr = (key: string, known: Value) =>
    confirmed.has(key) ? (confirmed.get(key) as Value) : known;
  return {
    over: (key, known) => pendingOf(key).reduce(apply, confirmedOr(key, known)),
    confirm: (key, value) => void confirmed.set(key, value),
    begin(key, change, known) {
      confirmed.set(key, confirmedOr(key, known));
      pending.set(key, [...pendingOf(key), change]);
      return () =>
        void pending.set(
          key,
          pendingOf(key).filter((other) => other !== change),
        );
    },
    clear() {
      confirmed.clear();
      pending.clear();
    },
  };
}
