import type { McpAuthenticateResult, McpServerSummary } from '../../../../contracts/host/connectors.ts';
import type { CellView } from '../../../../foundation/resources/cell.ts';
import type { ModuleDeps, ModuleLifecycle } from '../../clientModule.ts';
import { captureError } from '../../../platform/errorReports.ts';
import { accountKeyOf, type ConnectorIdentity, connectorKeyOf } from './connectorKeys.ts';
import { keepSignIns } from './keptSignIns.ts';
import type { McpStore, SignInRequest } from './mcpStore.ts';
import { createSignInNews } from './signInNews.ts';
import { ConnectorOAuthHandoff, type HandoffRequest, type SignInHandoffEntry } from './signInHandoff.ts';
import { wireConnectorOAuthHandoff } from './wireSignInHandoff.ts';

type SignInOptions = Omit<SignInRequest, 'serverId' | 'accountKey'> & { accountKey?: string };

/** Sign-ins to connectors that go on in the browser. */
export interface ConnectorSignIns {
  /** By `connectorKeyOf`. */
  snapshots: CellView<ReadonlyMap<string, SignInHandoffEntry>>;
  /** Signs in to a listed server, and opens the page where one is needed. */
  start(
    row: McpServerSummary,
    options?: SignInOptions,
    /** Asked before the page opens, unless the user is only trying again. */
    confirm?: () => Promise<boolean>,
  ): Promise<McpAuthenticateResult>;
  /** For a `started` result of `mcp.authenticate`, where the caller does something else in between. */
  begin(request: HandoffRequest): void;
  reopen(connector: ConnectorIdentity, startOver: () => void): void;
  cancel(connector: ConnectorIdentity): Promise<void>;
  ends: Pick<ReturnType<typeof createSignInNews>, 'news' | 'tellEndOf' | 'addNote' | 'dismiss'>;
}

export const handoffRequestOf = (
  row: Pick<McpServerSummary, 'name' | 'serverIdentifier'>,
  accountKey: string,
  result: Extract<McpAuthenticateResult, { status: 'started' }>,
): HandoffRequest => ({
  connector: { serverIdentifier: row.serverIdentifier, accountKey },
  displayName: row.name,
  authorizationUrl: result.authorizationUrl,
  authorizationUrlLifetimeMs: result.authorizationUrlLifetimeMs,
  waitsLong: result.waitsLong === true,
  portConflictDetail: result.portConflictDetail,
  rowStaysConnected: result.credentialRetained === true,
  settlesOnReturn: result.completionUnconfirmed === true,
});

export function createConnectorSignIns(
  deps: Pick<ModuleDeps, 'desktop' | 'clock' | 'session' | 'registry'> & { mcp: McpStore },
): ConnectorSignIns & ModuleLifecycle & { noteEveryFocus(): void } {
  const { desktop, clock, session, mcp } = deps;
  const handoff = new ConnectorOAuthHandoff({ openUrl: (page) => desktop.openExternal(page), clock });
  const wired = wireConnectorOAuthHandoff(handoff, mcp);
  const kept = keepSignIns(handoff, deps);
  const ends = createSignInNews({ signIns: handoff.snapshot, knownServers: mcp.knownServers });
  return {
    snapshots: handoff.snapshot,
    ends,
    async start(row, options = {}, confirm) {
      const account = session.accountScope();
      const accountKey = accountKeyOf(options.accountKey === undefined ? row : options);
      const result = await mcp.authenticate({ ...options, serverId: row.id, accountKey });
      if (result.status !== 'started' || account.aborted) return result;
      const request = {
        ...handoffRequestOf(row, accountKey, result),
        microsoftAccountType: options.microsoftAccountType,
        ...(confirm && { agreedForBot: options.orvoBotAgentId }),
      };
      if (!confirm) handoff.begin(request);
      else if ((await handoff.beginWithConsent(request, confirm)) === 'declined' && !account.aborted)
        await mcp.cancelAuthentication(result.authorizationUrl);
      return result;
    },
    begin: (request) => handoff.begin(request),
    reopen: (connector, startOver) => handoff.reopen(connector, startOver),
    async cancel(connector) {
      const entry = handoff.snapshot.get().get(connectorKeyOf(connector));
      if (!entry) return;
      // The host tells all pages how it ended. Where it can't, or no longer knows of the sign-in, this one does.
      await mcp
        .cancelAuthentication(entry.authorizationUrl)
        .catch((error: unknown) => captureError(error, { area: 'connector-sign-in', level: 'warning' }));
      if (handoff.snapshot.get().get(entry.key)?.status === entry.status)
        handoff.clearResolved([connector], { isConnected: false });
    },
    noteEveryFocus: wired.noteWindowFocus,
    restore: kept.restore,
    // What is kept stays for the next time, so it stops listening before the sign-ins are forgotten.
    reset() {
      kept.reset();
      ends.reset();
      wired.reset();
    },
    dispose() {
      kept.dispose();
      ends.dispose();
      wired.dispose();
    },
  };
}
