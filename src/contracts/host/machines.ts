import type { LocalToolPermission } from '../../foundation/model/settings/localToolPermission.ts';

/** Greatest length of a computer's name, in code points. */
export const TAMB_MACHINE_LABEL_MAX_LENGTH = 100;

/** A computer or phone that is registered with the account. */
export interface Machine {
  machineId: string;
  label: string;
  isCurrent: boolean;
  kind: 'desktop' | 'ios' | 'android';
  localToolPermission?: LocalToolPermission;
  messagesEnabled: boolean;
  connected: boolean;
  lastRegisteredAtMs?: number;
}

export interface MachineRoster {
  machines: Machine[];
  /** Whether this computer was removed from the account. */
  currentMachineRemoved: boolean;
}
