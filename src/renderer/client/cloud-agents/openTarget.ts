import { isOneOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createSharedValue } from '../persistence/sharedValue.ts';

const TARGETS = ['default', 'web'] as const;
/** `default`: the maker's editor where the system has it, and the web otherwise. */
export type CloudAgentOpenTarget = (typeof TARGETS)[number];

/** Where this computer's users open runs. */
export function createCloudAgentOpenTarget({ registry }: Pick<ModuleDeps, 'registry'>) {
  const { change, ...target } = createSharedValue<CloudAgentOpenTarget>({
    registry,
    slice: 'cloud-agent-open-target',
    initial: 'default',
    parse(stored) {
      const { openTarget } = isUnknownRecord(stored) ? stored : {};
      return isOneOf(TARGETS, openTarget) ? openTarget : undefined;
    },
    toStored: (openTarget) => ({ openTarget }),
  });
  return { ...target, setOpenTarget: (openTarget: CloudAgentOpenTarget) => change(() => openTarget) };
}
