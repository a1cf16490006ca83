import { isOneOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createComputerChoice } from '../persistence/computerChoice.ts';

const TARGETS = ['default', 'web'] as const;
/** `default`: the maker's editor where the system has it, and the web otherwise. */
export type CloudAgentOpenTarget = (typeof TARGETS)[number];

/** Where this computer's users open runs. */
export function createCloudAgentOpenTarget({ registry }: Pick<ModuleDeps, 'registry'>) {
  const { choose, ...choice } = createComputerChoice<CloudAgentOpenTarget>({
    registry,
    slice: 'cloud-agent-open-target',
    initial: 'default',
    parse(stored) {
      const { openTarget } = isUnknownRecord(stored) ? stored : {};
      return isOneOf(TARGETS, openTarget) ? openTarget : undefined;
    },
    stored: (openTarget) => ({ openTarget }),
  });
  return { ...choice, setOpenTarget: choose };
}
