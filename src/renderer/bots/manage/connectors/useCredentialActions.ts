import { use, useState } from 'react';
import type { AuthCompletion, McpServerSummary } from '../../../../contracts/host/connectors.ts';
import type { BotPlugin } from '../../../../contracts/host/botContents.ts';
import { LENDING_WARNING_VERSION } from '../../../../foundation/model/connectors/delegatedAuthRefusal.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import {
  accountKeyOf,
  type ConnectorIdentity,
  connectorKeyOf,
} from '../../../client/integrations/mcp/connectorKeys.ts';
import { signInText } from '../../../client/integrations/mcp/signInTexts.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { useAlert } from '../../../client/notices/useAlert.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import type { Client } from '../../../client/client.ts';
import { useClient } from '../../../client/useClient.tsx';
import { awaitServerSettled } from '../../../connectors/catalog/installState.ts';
import { captureError } from '../../../platform/errorReports.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { attachWithInstall, type LoanOutcome, loanFailureOf } from './attachWithInstall.ts';
import { type CredentialAction, delegatedAuthRefusalText } from './credentialActions.ts';
import { text } from './messages.ts';

interface Running {
  pluginId: string;
  /** The user is expected in the browser, and can give it up. */
  cancel?: () => void;
}

/** Carries out what a plugin's account offers, and says in a toast how it went. */
export function useCredentialActions(
  { id: agentId, name: botName }: Pick<AgentRow, 'id' | 'name'>,
  /** Opens the form of a service account. */
  openServiceAccount: (plugin: BotPlugin) => void,
) {
  const texts = useTexts();
  const { say } = texts;
  const { orvoBotPlugins, mcp, connectorSignIns, accountScope } = useClient();
  const shell = use(ShellActionsContext);
  const showToast = useShowToast();
  const alerts = useAlert();
  const [running, setRunning] = useState<Running | null>(null);

  async function lend(plugin: BotPlugin, cancelled: AbortController): Promise<LoanOutcome> {
    const { pluginId } = plugin;
    const account = accountScope();
    const given = AbortSignal.any([cancelled.signal, account]);
    const warning = { acknowledgedWarningVersion: LENDING_WARNING_VERSION };
    const attach = async (which: { accountKey?: string } = {}): Promise<LoanOutcome> =>
      account.aborted
        ? { kind: 'cancelled' }
        : orvoBotPlugins
            .lendAccount({ agentId, pluginId, ...which, ...warning })
            .then(() => ({ kind: 'lent' }), loanFailureOf);
    const serversIn = (servers: readonly McpServerSummary[]) =>
      servers.filter((server) => server.pluginId === pluginId);
    await mcp.loadServers();
    const listed = shownValue(mcp.knownServers.get());
    const known = serversIn(listed?.servers ?? []);

    return attachWithInstall({
      account,
      attach,
      // What can't be told isn't taken from the user either.
      hadInstall: listed === undefined || known.length > 0,
      isCancelled: () => given.aborted,
      async install() {
        if (known.length > 0) return { kind: 'installed', servers: known };
        const { servers } = await mcp.installEntry({ entryId: pluginId });
        let added = serversIn(servers);
        if (added.length === 0) {
          // The answer is an old list when no new one could be read just then.
          await mcp.rereadServers();
          added = serversIn(shownValue(mcp.knownServers.get())?.servers ?? []);
        }
        return added.length > 0
          ? { kind: 'installed', servers: added }
          : { kind: 'refused', refusal: 'no_server_url' };
      },
      uninstall: () => mcp.uninstallPlugin(pluginId),
      async signIn([first], rollBack) {
        const settled = await awaitServerSettled(mcp.serverSnapshots, first?.id ?? '', given);
        if (settled.kind !== 'settled') {
          await rollBack();
          return { kind: 'cancelled' };
        }
        const { server } = settled;
        const accountKey = accountKeyOf(server);
        const begun = await connectorSignIns.start(server, {
          accountKey,
          entryPoint: 'other',
          shareWithBot: { agentId, pluginId, ...warning },
        });
        if (begun.status === 'started') {
          setRunning({ pluginId, cancel: () => cancelled.abort() });
          const connector = { serverIdentifier: server.serverIdentifier, accountKey };
          const ended = await signInEnd({ mcp, connectorSignIns }, { serverId: server.id, connector }, given);
          if (ended === 'abandoned' || ended === 'unopened' || ended.outcome === 'cancelled') {
            if (typeof ended === 'string' && !account.aborted) await connectorSignIns.cancel(connector);
            await rollBack();
            return { kind: ended === 'unopened' ? 'unopened' : 'cancelled' };
          }
          setRunning({ pluginId });
        }
        const outcome = await attach({ accountKey });
        if (outcome.kind !== 'lent') await rollBack();
        return outcome;
      },
    });
  }

  async function share(plugin: BotPlugin): Promise<void> {
    const names = { name: plugin.displayName || plugin.name, botName };
    const account = accountScope();
    const lent = plugin.credential?.delegated;
    const isWanted = await alerts.raise({
      kind: 'confirm',
      title: say(text.shareTitle, names),
      description: say(text.shareDetail, names),
      ...(lent &&
        !lent.delegatorIsViewer && {
          warning: say(text.shareReplaces, { lender: lent.delegatorDisplayName }),
        }),
      confirmLabel: say(text.shareMyAccount),
    });
    if (!isWanted || account.aborted) return;
    const outcome = await lend(plugin, new AbortController()).catch(loanFailureOf);
    if (account.aborted) return;
    if (outcome.kind === 'lent') showToast({ kind: 'success', text: say(text.shared, names) });
    if (outcome.kind === 'unopened')
      showToast({ kind: 'error', text: signInText({ status: 'openFailed' }, texts) });
    if (outcome.kind === 'refused')
      showToast({ kind: 'error', text: delegatedAuthRefusalText(texts, outcome.refusal, names) });
  }

  async function remove({ pluginId, credential, ...plugin }: BotPlugin): Promise<void> {
    const names = { name: plugin.displayName || plugin.name, botName };
    await alerts.raise({
      kind: 'confirm',
      title: say(text.removeAccountTitle, names),
      description: say(text.removeAccountDetail, names),
      confirmLabel: say(text.remove),
      destructive: true,
      async perform() {
        try {
          await (credential?.source === 'delegated'
            ? orvoBotPlugins.takeBackAccount({ agentId, pluginId })
            : orvoBotPlugins.setVariables({
                agentId,
                pluginId,
                variables: {},
                mergeWithStored: true,
                clearServiceAccount: true,
              }));
          return null;
        } catch (error) {
          captureError(error, { area: 'bot-accounts', level: 'warning' });
          return say(text.removeFailed);
        }
      },
    });
  }

  async function run(plugin: BotPlugin, action: CredentialAction): Promise<void> {
    if (running) return;
    if (action === 'reconnect')
      return shell?.openCustomize?.({ kind: 'plugin', id: plugin.pluginId, isToConnect: true });
    if (action === 'switch-to-service-account') return openServiceAccount(plugin);
    setRunning({ pluginId: plugin.pluginId });
    try {
      await (action === 'remove' ? remove(plugin) : share(plugin));
    } finally {
      setRunning(null);
    }
  }
  return {
    running,
    canOpenPluginPage: shell?.openCustomize !== undefined,
    run: (plugin: BotPlugin, action: CredentialAction) =>
      void run(plugin, action).catch((error: unknown) => captureError(error, { area: 'bot-accounts' })),
  };
}

/** How a sign-in in the browser ended. `abandoned`: nobody waits for it any more. */
function signInEnd(
  { mcp, connectorSignIns }: Pick<Client, 'mcp' | 'connectorSignIns'>,
  signIn: { serverId: string; connector: ConnectorIdentity },
  signal: AbortSignal,
): Promise<AuthCompletion | 'abandoned' | 'unopened'> {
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
