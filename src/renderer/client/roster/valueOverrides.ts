interface Written<Value> {
  value: Value;
  /** The row's `updatedAt` when the write began. */
  atRowUpdatedAt: number;
}

interface ValueOverride<Value> {
  /** `count`: how many writes of this value are under way. */
  inFlight: (Written<Value> & { count: number }) | null;
  confirmed: Written<Value> | null;
}

/** One value of each Bot that shows at once when it is written, until the Bot's source has caught up. */
export interface ValueOverrides<Value> {
  valueOf(id: string): Value | undefined;
  /** Answers with what settles this write. */
  begin(id: string, written: Written<Value>): (verdict: 'confirm' | 'rollback') => void;
  /** A confirmed value goes when the source shows it, or has something newer to say. */
  release(id: string, source: { value: Value | undefined; updatedAt: number }): void;
}

export function createValueOverrides<Value>(): ValueOverrides<Value> {
  const overrides = new Map<string, ValueOverride<Value>>();
  const put = (id: string, override: ValueOverride<Value>) => {
    if (override.inFlight || override.confirmed) overrides.set(id, override);
    else overrides.delete(id);
  };

  return {
    valueOf(id) {
      const override = overrides.get(id);
      return (override?.inFlight ?? override?.confirmed)?.value;
    },
    begin(id, written) {
      const before = overrides.get(id);
      const count = before?.inFlight?.value === written.value ? before.inFlight.count + 1 : 1;
      put(id, { inFlight: { ...written, count }, confirmed: before?.confirmed ?? null });
      return (verdict) => {
        const { inFlight = null, confirmed = null } = overrides.get(id) ?? {};
        // A later write of another value isn't settled by this one's answer.
        const left =
          inFlight?.value === written.value ? { ...inFlight, count: inFlight.count - 1 } : inFlight;
        put(id, {
          inFlight: left?.count ? left : null,
          confirmed: verdict === 'confirm' ? written : confirmed,
        });
      };
    },
    release(id, { value, updatedAt }) {
      const override = overrides.get(id);
      if (!override?.confirmed) return;
      if (value === override.confirmed.value || updatedAt > override.confirmed.atRowUpdatedAt)
        put(id, { ...override, confirmed: null });
    },
  };
}
