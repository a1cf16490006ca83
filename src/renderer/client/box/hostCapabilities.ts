import { isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { createPersistedSlice } from '../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';

/** What the account's box could do when it last said so. */
export interface HostCapabilitiesSlice {
  restore(accountSlot: string | null): Promise<readonly string[] | null>;
  write(capabilities: readonly string[]): void;
  reset(): void;
  dispose(): void;
}

const parse = (value: unknown): { capabilities: readonly string[] } | null =>
  isUnknownRecord(value) && isStringArray(value.capabilities) ? { capabilities: value.capabilities } : null;

export function createHostCapabilitiesSlice(registry: SliceRegistry): HostCapabilitiesSlice {
  const slice = createPersistedSlice({ registry, slice: 'host-capabilities', parse });
  let lastSerializedValue: string | null = null;
  return {
    async restore(accountSlot) {
      const stored = await slice.restore(accountSlot);
      if (stored) lastSerializedValue = JSON.stringify(stored);
      return stored?.capabilities ?? null;
    },
    write(capabilities) {
      const serialized = JSON.stringify({ capabilities });
      if (serialized === lastSerializedValue) return;
      lastSerializedValue = serialized;
      slice.write({ capabilities });
    },
    reset() {
      lastSerializedValue = null;
      slice.reset();
    },
    dispose: slice.dispose,
  };
}
