import type { Client } from '../../client/client.ts';
import { SERVER_HARNESS } from '../../client/roster/agentRow.ts';

/** A new Bot lives on the server where the backend offers that. Otherwise, and when it can't be asked, in the box. */
export async function newBotHarness({ desktop }: Client): Promise<{ harness?: string }> {
  const roster = await desktop.readServerRoster({ isOutdated: false }).catch(() => null);
  return roster?.status === 'ready' && roster.isTemporalCreationEnabled ? { harness: SERVER_HARNESS } : {};
}
