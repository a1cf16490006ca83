import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { sliceDescriptor } from '../../persistence/sliceKeys.ts';
import type { SliceRegistry } from '../../persistence/sliceRegistry.ts';
import { createSerialQueue } from '../../serialQueue.ts';

/** Whether anybody has been shown around on this computer, under whichever account. */
export interface DeviceOnboardedFlag {
  isOnboarded(): Promise<boolean>;
  markOnboarded(): void;
}

export function createDeviceOnboardedFlag(registry: SliceRegistry): DeviceOnboardedFlag {
  const slice = registry.register('device-onboarded');
  const { schemaVersion } = sliceDescriptor('device-onboarded');
  const queue = createSerialQueue('client-persistence');
  return {
    async isOnboarded() {
      await queue.settled();
      const read = await slice.readOrAbsent(null);
      if (read.kind !== 'envelope' || read.envelope.schemaVersion !== schemaVersion) return false;
      const { value } = read.envelope;
      const isOnboarded = isUnknownRecord(value) && value.onboarded === true;
      read.receipt.classify(isOnboarded ? 'ok' : 'corrupt');
      return isOnboarded;
    },
    markOnboarded: () => queue.post(() => slice.write(null, { onboarded: true })),
  };
}
