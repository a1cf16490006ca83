import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';

interface Written<Value> {
  value: Value;
  /** The row's `updatedAt` when the write began. */
  atRowUpdatedAt: number;
}

interface ValueOverride<Value> {
  /** In the order in which they were begun. */
  inFlight: readonly Written<Value>[];
  confirmed: Written<Value> | null;
}

/** One value of each Bot that shows at once when it is written, until the Bot's source has caught up. */
export interface ValueOverrides<Value> {
  valueOf(id: string): Value | undefined;
  /** Returns the function that settles this write. A Bot's writes are settled in their order. */
  begin(id: string, written: Written<Value>): (verdict: 'confirm' | 'rollback') => void;
  /** A confirmed value goes when the source shows it, or has something newer to say. */
  release(id: string, source: { value: Value | undefined; updatedAt: number }): void;
}

export function createValueOverrides<Value>(): ValueOverrides<Value> {
  const overrides = new Map<string, ValueOverride<Value>>();
  const put = (id: string, override: ValueOverride<Value>) => {
    if (override.inFlight.length > 0 || override.confirmed) overrides.set(id, override);
    else overrides.delete(id);
  };

  return {
    valueOf(id) {
      const override = overrides.get(id);
      return (override?.inFlight.at(-1) ?? override?.confirmed)?.value;
    },
    begin(id, written) {
      const { inFlight = [], confirmed = null } = overrides.get(id) ?? {};
      put(id, { inFlight: [...inFlight, written], confirmed });
      return (verdict) => {
        const now = overrides.get(id);
        put(id, {
          inFlight: now?.inFlight.filter((other) => other !== written) ?? [],
          confirmed: verdict === 'confirm' ? written : (now?.confirmed ?? null),
        });
      };
    },
    release(id, { value, updatedAt }) {
      const override = overrides.get(id);
      if (!override?.confirmed) return;
      const { confirmed } = override;
      if (structuralEquals(value, confirmed.value) || updatedAt > confirmed.atRowUpdatedAt)
        put(id, { ...override, confirmed: null });
    },
  };
}
