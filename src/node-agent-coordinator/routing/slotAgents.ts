import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';

/** Finds the Bot of an event that doesn't name it. */
export interface SlotAgents {
  /** The Bot whose chat is open. */
  current: string | null;
  /** The Bot whose chat is being opened, until then. */
  opening: string | null;
  /** The Bot that the gateway takes for the open one. */
  gatewayActive: string | null;
  adoptActiveOf(agents: unknown): void;
}

export function createSlotAgents(): SlotAgents {
  const slot: SlotAgents = {
    current: null,
    opening: null,
    gatewayActive: null,
    adoptActiveOf(agents) {
      const active = (Array.isArray(agents) ? agents : [])
        .filter((row) => isUnknownRecord(row) && row.isActive === true)
        .map((row: Record<string, unknown>) => parseAgentId(row.id))
        .filter((id) => id !== null);
      slot.current = active.at(-1) ?? slot.current;
    },
  };
  return slot;
}
