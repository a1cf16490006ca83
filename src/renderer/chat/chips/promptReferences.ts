import type { RoutineRef } from '../../client/activity/runFlights.ts';
import type { Reference } from '../../client/shellActions.ts';

const routines = /^routine:([^/]+)\/(.+)$/s;
const connectors = /^(mcp-server|mcp-install|plugin):(.+)$/s;

/** A routine is named with its Bot, as the message may be read in another's chat. */
export const routineReferenceOf = ({ agentId, automationId }: RoutineRef): string =>
  `routine:${agentId}/${automationId}`;

/** What the chip with this id stands for. Skills have plain ids; the other kinds say what they are. */
export function promptReferenceOf(chipId: string): { routine: RoutineRef } | { reference: Reference } {
  const [, agentId, automationId] = routines.exec(chipId) ?? [];
  if (agentId && automationId) return { routine: { agentId, automationId } };
  const [, kind = 'skill', id = chipId] = connectors.exec(chipId) ?? [];
  return { reference: { kind, id } };
}
