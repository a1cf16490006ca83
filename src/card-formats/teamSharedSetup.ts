import { isKeyOf } from '../foundation/validate/records.ts';

/** One of the things that a Bot proposes to bring into a team. */
export interface SetupSlot {
  kind: string;
  status: string;
  automations?: readonly unknown[];
}

const awaitingStatuses = {
  plugins: ['proposing', 'proposed'],
  skills: ['pending', 'proposed'],
  files: ['proposed'],
  secrets: ['proposed'],
  automations: ['proposed'],
  memories: ['sorting', 'proposed'],
  description: ['pending'],
};

export function isSetupSlotAwaiting({ kind, status, automations }: SetupSlot): boolean {
  if (kind === 'automations' && !automations?.length) return false;
  return isKeyOf(awaitingStatuses, kind) && awaitingStatuses[kind].includes(status);
}

/** A `team-shared` event without slots has no card to show. */
export const isSetupEventHidden = ({ slots }: Readonly<Record<string, unknown>>): boolean =>
  !Array.isArray(slots) || slots.length === 0;
