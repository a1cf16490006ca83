import type { AuthCompletion, McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { LENDING_WARNING_VERSION } from '../../../../foundation/model/connectors/delegatedAuthRefusal.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import {
  accountKeyOf,
  type ConnectorIdentity,
  connectorKeyOf,
} from '../../../client/integrations/mcp/connectorKeys.ts';
import { signInProblemText } from '../../../client/integrations/mcp/connectorTexts.ts';
import { signInLine } from '../../../client/integrations/mcp/signInTexts.ts';
import { untilPrivacyAnswered } from '../../../client/integrations/mcp/untilPrivacyAnswered.ts';
import type { Client } from '../../../client/client.ts';
import { useClient } from '../../../client/useClient.tsx';
import { awaitServerSettled } from '../../../connectors/catalog/installState.ts';
import { useDataCenterChoice } from '../../../connectors/chat-card/useDataCenterChoice.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { attachWithInstall, type LoanOutcome, loanFailureOf } from './attachWithInstall.ts';

interface Lending {
  agentId: string;
  pluginId: string;
  /** Key of the account to lend, if the user has any. */
  chosenKey: string | undefined;
  signal: AbortSignal;
  /** Tells whether the user is expected in the browser. */
  onWaiting(isWaiting: boolean): void;
}

/** Lends a Bot the user's account of a plugin, and signs them in to it first if needed. */
export function useLending(): (lending: Lending) => Promise<LoanOutcome> {
  const texts = useTexts();
  const { orvoBotPlugins, mcp, connectorSignIns, accountScope } = useClient();
  const chooseDataCenter = useDataCenterChoice();

  return async ({ agentId, pluginId, chosenKey, signal, onWaiting }) => {
    const account = accountScope();
    const given = AbortSignal.any([signal, account]);
    const warning = { acknowledgedWarningVersion: LENDING_WARNING_VERSION };
    const isLent = () => {
      const { plugins = [] } = shownValue(orvoBotPlugins.snapshotsFor(agentId).get()) ?? {};
      const lent = plugins.find((one) => one.pluginId === pluginId)?.credential?.delegated;
      return lent?.delegatorIsViewer === true && lent.state === 'active';
    };
    // What was lent before may be another of the user's accounts.
    const wasLent = isLent();
    const attach = async (accountKey: string | undefined): Promise<LoanOutcome> =>
      account.aborted
        ? { kind: 'cancelled' }
        : orvoBotPlugins
            .lendAccount({ agentId, pluginId, ...(accountKey && { accountKey }), ...warning })
            .then(
              () => ({ kind: 'lent' }),
              // The sign-in may have lent it already.
              (error: unknown) => (!wasLent && isLent() ? { kind: 'lent' } : loanFailureOf(error)),
            );
    const serversIn = (servers: readonly McpServerSummary[]) =>
      servers.filter((server) => server.pluginId === pluginId);
    const knownServers = () => serversIn(shownValue(mcp.knownServers.get())?.servers ?? []);

    /** Resolves to why the user is still signed out, or to null once they are signed in. */
    const signIn = async (server: McpServerSummary, accountKey: string): Promise<LoanOutcome | null> => {
      const place = await chooseDataCenter(server);
      if (!place) return { kind: 'cancelled' };
      const shareWithBot = { agentId, pluginId, ...warning };
      const begun = await connectorSignIns.start(server, {
        accountKey,
        entryPoint: 'other',
        shareWithBot,
        ...place,
      });
      const connector = { serverIdentifier: server.serverIdentifier, accountKey };
      let page = begun.status === 'started' ? begun.authorizationUrl : undefined;
      if (begun.status === 'privacy-mode-required') {
        await untilPrivacyAnswered(mcp);
        const shown = connectorSignIns.snapshots.get().get(connectorKeyOf(connector));
        if (shown?.status !== 'waiting' && shown?.status !== 'openFailed') return { kind: 'cancelled' };
        page = shown.authorizationUrl;
      }
      if (page === undefined) {
        const problem = signInProblemText(begun, texts);
        return problem === null ? null : { kind: 'signed-out', problem };
      }
      onWaiting(true);
      const signingIn = { serverId: server.id, connector, page };
      const ended = await signInEnd({ mcp, connectorSignIns }, signingIn, given);
      onWaiting(false);
      if (ended === 'replaced') return { kind: 'replaced' };
      if (typeof ended === 'string') {
        if (!account.aborted) await connectorSignIns.cancel(connector);
        return ended === 'abandoned'
          ? { kind: 'cancelled' }
          : { kind: 'signed-out', problem: signInLine({ status: 'openFailed' }, texts) };
      }
      if (ended.outcome !== 'cancelled') return null;
      const { isGivenUp, failureDetail = '', adminBlock } = ended;
      const failure = { status: 'failed', failureDetail, ...(adminBlock && { adminBlock }) } as const;
      return isGivenUp ? { kind: 'cancelled' } : { kind: 'signed-out', problem: signInLine(failure, texts) };
    };

    return attachWithInstall({
      account,
      attach: () => attach(chosenKey),
      async hasInstall() {
        // The user may have added it on another computer, which nothing reports.
        await mcp.rereadServers();
        // If the servers can't be read, the plugin counts as the user's, so that it isn't removed.
        return mcp.knownServers.get().status !== 'ready' || knownServers().length > 0;
      },
      isCancelled: () => given.aborted,
      async install() {
        const known = knownServers();
        if (known.length > 0) return { kind: 'installed', servers: known };
        const { servers } = await mcp.installEntry({ entryId: pluginId });
        let added = serversIn(servers);
        if (added.length === 0) {
          // `installEntry` returns the old list when it couldn't read a new one.
          await mcp.rereadServers();
          added = knownServers();
        }
        return added.length > 0
          ? { kind: 'installed', servers: added }
          : { kind: 'refused', refusal: 'no_server_url' };
      },
      uninstall: () => mcp.uninstallPlugin(pluginId),
      async signIn([first], rollBack) {
        const settled = await awaitServerSettled(mcp.serverSnapshots, first?.id ?? '', given);
        const accountKey = chosenKey ?? (settled.kind === 'settled' ? accountKeyOf(settled.server) : '');
        const outcome =
          settled.kind === 'settled'
            ? ((await signIn(settled.server, accountKey)) ?? (await attach(accountKey)))
            : ({ kind: 'cancelled' } as const);
        if (outcome.kind !== 'lent' && outcome.kind !== 'replaced') await rollBack();
        return outcome;
      },
    });
  };
}

/**
 * How a sign-in in the browser ended. `abandoned`: nobody waits for it any more. `replaced`: the user has started a
 * later one to the same account, for something other than lending it to this Bot.
 */
function signInEnd(
  { mcp, connectorSignIns }: Pick<Client, 'mcp' | 'connectorSignIns'>,
  signIn: { serverId: string; connector: ConnectorIdentity; page: string },
  signal: AbortSignal,
): Promise<AuthCompletion | 'abandoned' | 'replaced' | 'unopened'> {
  const accountKey = accountKeyOf(signIn.connector);
  return new Promise((resolve) => {
    const endNow = () => {
      const ended = mcp.authCompletions
        .get()
        .find((one) => one.serverId === signIn.serverId && accountKeyOf(one) === accountKey);
      if (ended) return ended;
      if (signal.aborted) return 'abandoned';
      // The host doesn't hear of a browser that never opened.
      const shown = connectorSignIns.snapshots.get().get(connectorKeyOf(signIn.connector));
      if (shown && shown.authorizationUrl !== signIn.page) return 'replaced';
      return shown?.status === 'openFailed' ? 'unopened' : null;
    };
    const look = () => {
      const end = endNow();
      if (!end) return;
      stops.forEach((stop) => stop());
      signal.removeEventListener('abort', look);
      resolve(end);
    };
    const stops = [mcp.authCompletions.subscribe(look), connectorSignIns.snapshots.subscribe(look)];
    signal.addEventListener('abort', look);
    look();
  });
}
