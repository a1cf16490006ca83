import { isOneOf } from '../../validate/records.ts';

/** The code under which the host refuses to remove a machine. Its detail is the refusal. */
export const MACHINE_REMOVAL_REFUSED = 'machines/removal-refused';

const REFUSALS = ['storage_off', 'rate_limited', 'not_found', 'not_removable'] as const;
export type MachineRemovalRefusal = (typeof REFUSALS)[number];

export const isMachineRemovalRefusal = (value: unknown): value is MachineRemovalRefusal =>
  isOneOf(REFUSALS, value);
