import { type AgentRow, isServerHosted } from './agentRow.ts';
import type { IdentityFields } from './profilePatches.ts';
import type { RosterContext } from './rosterContext.ts';
import { parseAgentRows } from './rosterRows.ts';

/**
 * What the source of one of the user's Bots says of it now. Some calls replace more than the user has changed, and
 * another device may have changed the rest since. Undefined for a Bot that it doesn't list.
 */
export async function readNewestRow(
  { source, desktop, rowOf }: RosterContext,
  id: string,
): Promise<(IdentityFields & Pick<AgentRow, 'memberIds'>) | undefined> {
  if (!isServerHosted(rowOf(id)))
    return parseAgentRows(await source.listAgents()).find((row) => row.id === id);
  const own = await desktop.readServerRoster({ isOutdated: true });
  return own.status === 'ready' ? own.agents.find((agent) => agent.id === id) : undefined;
}
