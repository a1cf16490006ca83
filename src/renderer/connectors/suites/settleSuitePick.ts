import type { McpAuthenticateResult, McpServerSummary } from '../../../contracts/host/connectors.ts';
import type { SuiteNote, SuiteSelection } from '../../client/integrations/mcp/suiteTracker.ts';
import { reportOutcome } from '../../platform/errorReports.ts';

/** Which account of which server is being signed in to. */
export interface SignInTarget {
  server: Pick<McpServerSummary, 'id' | 'name' | 'pluginId' | 'pluginDisplayName'>;
  accountKey: string;
  forceReauth: boolean;
}

export type SuitePick =
  | { kind: 'connect'; picked?: { selection: SuiteSelection; result: McpAuthenticateResult } }
  | { kind: 'cancelled' };

export interface SuiteCommands {
  noteStarted(note: SuiteNote): void;
  noteConnected(note: SuiteNote): void;
  cancelSignIn(authorizationUrl: string): Promise<unknown>;
}

const suiteNoteOf = ({ server, accountKey }: SignInTarget, selection: SuiteSelection): SuiteNote => ({
  serverId: server.id,
  accountKey,
  ...(server.pluginId !== undefined && { tappedPluginId: server.pluginId }),
  selection,
});

/** Which of the two sign-ins goes on: that to the one connector, or that to all that the user picked. */
export function settleSuitePick(
  { noteStarted, noteConnected, cancelSignIn }: SuiteCommands,
  target: SignInTarget,
  first: Extract<McpAuthenticateResult, { status: 'started' }>,
  picked: Extract<SuitePick, { kind: 'connect' }>['picked'],
): McpAuthenticateResult {
  if (!picked) return first;
  const { selection, result } = picked;
  const note = suiteNoteOf(target, selection);
  if (result.status === 'started') {
    noteStarted(note);
    return result;
  }
  if (result.status !== 'already-authenticated') return first;
  noteConnected(note);
  reportOutcome('suite-sign-in', cancelSignIn(first.authorizationUrl));
  return result;
}
