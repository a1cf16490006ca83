import type { McpListingState, McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { type ConnectorIdentity, identitiesOfCompletion } from './connectorKeys.ts';
import type { McpStore } from './mcpStore.ts';
import type { ConnectorOAuthHandoff, FailedIdentity } from './signInHandoff.ts';

/** While the user is in the browser, the list may be the first to know how that went. */
const WAITING_POLL_MS = 5000;

/** Reasons for which another sign-in would only end the same way. */
const REFUSALS: ReadonlySet<string | undefined> = new Set([
  'organization_policy',
  'admin_blocked',
  'account_disabled',
  'client_invalid',
  'account_restricted',
]);

type KnownMcp = Pick<McpStore, 'knownServers' | 'authCompletions' | 'retainServers' | 'refreshServers'>;

const refusedSignIns = ({ servers }: McpListingState): FailedIdentity[] =>
  servers.flatMap(({ serverIdentifier, accountKey, status, statusDetail }) =>
    status === 'needsAuth' &&
    statusDetail?.kind === 'authentication_required' &&
    REFUSALS.has(statusDetail.reason)
      ? [{ serverIdentifier, accountKey, failureDetail: statusDetail.message }]
      : [],
  );

/** Tells the sign-ins under way what the lists and the host say about them. */
export function wireConnectorOAuthHandoff(handoff: ConnectorOAuthHandoff, mcp: KnownMcp) {
  const known = () => shownValue(mcp.knownServers.get());
  const rowsThatAre = (status: McpServerSummary['status']): ConnectorIdentity[] =>
    known()?.servers.filter((row) => row.status === status) ?? [];

  const noteServers = () => {
    const state = known();
    if (!state) return;
    handoff.noteListedRefusals(refusedSignIns(state));
    handoff.clearResolved(rowsThatAre('disabledByTeamAdminPolicy'), { isConnected: false });
    handoff.clearResolved(rowsThatAre('connected'), { isConnected: true });
  };
  const noteCompletions = () => {
    for (const completion of mcp.authCompletions.get()) {
      const identities = identitiesOfCompletion(completion, known());
      if (completion.outcome !== 'cancelled') handoff.markCompleted(identities);
      else if (completion.isGivenUp || (completion.failureDetail === undefined && !completion.adminBlock))
        handoff.clearResolved(identities, { isConnected: false });
      else {
        const { failureDetail, adminBlock } = completion;
        handoff.markFailed(identities.map((identity) => ({ ...identity, failureDetail, adminBlock })));
      }
    }
  };

  let release: (() => void) | null = null;
  const pollWhileWaiting = () => {
    const isWaiting = [...handoff.snapshot.get().values()].some(({ status }) => status === 'waiting');
    if (isWaiting) release ??= mcp.retainServers({ pollIntervalMs: WAITING_POLL_MS });
    else {
      release?.();
      release = null;
    }
  };
  const stops = [
    mcp.knownServers.subscribe(noteServers),
    mcp.authCompletions.subscribe(noteCompletions),
    handoff.snapshot.subscribe(pollWhileWaiting),
  ];
  noteServers();
  noteCompletions();
  return {
    noteWindowFocus() {
      if (handoff.snapshot.get().size === 0) return;
      handoff.noteWindowFocus(rowsThatAre('connected'), true);
      mcp.refreshServers();
    },
    reset: () => handoff.reset(),
    dispose() {
      for (const stop of stops) stop();
      handoff.reset();
      release?.();
    },
  };
}
