export type Attempt<T> = { ok: true; value: T } | { ok: false; error: unknown };

/** For a failure that is one of the expected outcomes. */
export function attemptSync<T>(operation: () => T): Attempt<T> {
  try {
    return { ok: true, value: operation() };
  } catch (error) {
    return { ok: false, error };
  }
}
