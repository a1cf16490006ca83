import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { createSharedValue } from '../persistence/sharedValue.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';

export type InputDevice = ReturnType<typeof createInputDevice>;

/** The microphone for calls and dictation; null for the system's own choice. */
export function createInputDevice(registry: SliceRegistry) {
  const { change, ...device } = createSharedValue<string | null>({
    registry,
    slice: 'input-device',
    initial: null,
    parse(stored) {
      const { inputDeviceId } = isUnknownRecord(stored) ? stored : {};
      return inputDeviceId === null || typeof inputDeviceId === 'string' ? inputDeviceId : undefined;
    },
    toStored: (inputDeviceId) => ({ inputDeviceId }),
  });
  return { ...device, setInputDeviceId: (inputDeviceId: string | null) => change(() => inputDeviceId) };
}
