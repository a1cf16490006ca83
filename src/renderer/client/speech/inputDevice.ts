import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { createComputerChoice } from '../persistence/computerChoice.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';

export type InputDevice = ReturnType<typeof createInputDevice>;

/** The microphone for calls and dictation; null for the system's own choice. */
export function createInputDevice(registry: SliceRegistry) {
  const { choose, ...choice } = createComputerChoice<string | null>({
    registry,
    slice: 'input-device',
    initial: null,
    parse(stored) {
      const { inputDeviceId } = isUnknownRecord(stored) ? stored : {};
      return inputDeviceId === null || typeof inputDeviceId === 'string' ? inputDeviceId : undefined;
    },
    stored: (inputDeviceId) => ({ inputDeviceId }),
  });
  return { ...choice, setInputDeviceId: choose };
}
