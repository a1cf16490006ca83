import type { McpListingState, SuiteMemberResult } from '../../../contracts/host/connectors.ts';
import type { SuiteOutcome } from '../../client/integrations/mcp/suiteTracker.ts';

export type SuiteOutcomeLabel =
  | 'connected'
  | 'connected_partly'
  | 'already_connected'
  | 'not_granted'
  | 'admin_blocked'
  | 'connect_on_its_own'
  | 'not_connected'
  | 'failed'
  | 'checking';

export interface SuiteOutcomeRow {
  pluginId: string;
  label: SuiteOutcomeLabel;
}

export function suiteMemberLabel({
  outcome,
  coverage,
}: Pick<SuiteMemberResult, 'outcome' | 'coverage'>): SuiteOutcomeLabel {
  switch (outcome) {
    case 'connected':
      return coverage === 'partial' ? 'connected_partly' : 'connected';
    case 'install_refused':
      return 'admin_blocked';
    case 'client_placed':
    case 'disabled':
      return 'connect_on_its_own';
    case 'install_failed':
    case 'store_failed':
    case 'unknown':
      return 'failed';
    default:
      return outcome;
  }
}

/** How each app came out of the sign-in. `listing` is absent while it is being read. */
export function suiteOutcomeRows(
  outcome: SuiteOutcome,
  listing: Pick<McpListingState, 'servers'> | undefined,
): SuiteOutcomeRow[] {
  if (outcome.source === 'result')
    return outcome.members.map((member) => ({ pluginId: member.pluginId, label: suiteMemberLabel(member) }));
  const { tappedPluginId, memberPluginIds } = outcome;
  const isConnected = (pluginId: string) =>
    listing?.servers.some((row) => row.pluginId === pluginId && row.status === 'connected');
  return [
    ...(tappedPluginId === undefined
      ? []
      : [{ pluginId: tappedPluginId, label: 'connected' } satisfies SuiteOutcomeRow]),
    ...memberPluginIds
      .filter((pluginId) => pluginId !== tappedPluginId)
      .map((pluginId): SuiteOutcomeRow => {
        if (!listing) return { pluginId, label: 'checking' };
        return { pluginId, label: isConnected(pluginId) ? 'connected' : 'not_connected' };
      }),
  ];
}
