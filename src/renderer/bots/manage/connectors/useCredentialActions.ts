import { use, useEffect, useState } from 'react';
import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import type { BotPlugin } from '../../../../contracts/host/botContents.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useAccessFlag } from '../../../client/account/access.ts';
import { accountKeyOf } from '../../../client/integrations/mcp/connectorKeys.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { useAlert } from '../../../client/notices/useAlert.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { productServedRowOf } from '../../../connectors/catalog/installState.ts';
import { accountLabelOf } from '../../../connectors/chat-card/accountPills.ts';
import { signedInAccountsOf } from '../../../connectors/signingOut.ts';
import { captureError } from '../../../platform/errorReports.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { loanFailureOf } from './attachWithInstall.ts';
import { type CredentialAction, delegatedAuthRefusalText } from './credentialActions.ts';
import { text } from './messages.ts';
import { useLending } from './useLending.ts';

interface Running {
  pluginId: string;
  /** Gives up the sign-in, while the user is expected in the browser. */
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
  const { orvoBotPlugins, mcp, accountNames, accountScope } = useClient();
  const lend = useLending();
  const shell = use(ShellActionsContext);
  const showToast = useShowToast();
  const alerts = useAlert();
  const isLimited = useAccessFlag('orvoConnectorsOnly');
  const [running, setRunning] = useState<Running | null>(null);
  // A user who lends an account may have several, and is asked which.
  useEffect(() => mcp.serverSnapshots.subscribe(() => {}), [mcp]);

  const optionOf = (row: McpServerSummary) => {
    const { label, detail } = accountLabelOf(row, say, accountNames.snapshots.get());
    return { value: accountKeyOf(row), label, ...(detail && { description: detail }) };
  };

  async function share(plugin: BotPlugin): Promise<void> {
    const names = { name: plugin.displayName || plugin.name, botName };
    const { pluginId } = plugin;
    const account = accountScope();
    const lent = plugin.credential?.delegated;
    await mcp.loadServers();
    if (account.aborted) return;
    const known = shownValue(mcp.knownServers.get());
    // Without the list, the user can't choose, and the backend would lend whichever account is the default.
    if (!known) {
      showToast({ kind: 'error', text: delegatedAuthRefusalText(texts, 'details_unresolved', names) });
      return;
    }
    const server = known.servers.find((one) => one.pluginId === pluginId);
    const listed = [...known.servers, ...(known.catalogOnlyServers ?? [])];
    // To lend an account, the plugin is added to the user's own.
    if (isLimited && !server && !productServedRowOf({ ...plugin, id: pluginId }, listed)) {
      showToast({ kind: 'error', text: say(text.accountUnavailable, names) });
      return;
    }
    const accounts = server ? signedInAccountsOf(server) : [];
    let [chosenKey] = accounts.map(accountKeyOf);
    const isWanted = await alerts.raise({
      kind: 'confirm',
      title: say(text.shareTitle, names),
      description: say(text.shareDetail, names),
      ...(lent &&
        !lent.delegatorIsViewer && {
          warning: say(text.shareReplaces, { lender: lent.delegatorDisplayName }),
        }),
      confirmLabel: say(text.shareMyAccount),
      ...(accounts.length > 1 && {
        choices: { label: say(text.accounts), options: accounts.map(optionOf) },
        async perform(key) {
          chosenKey = key ?? chosenKey;
        },
      }),
    });
    if (!isWanted || account.aborted) return;
    const cancelled = new AbortController();
    const cancel = () => cancelled.abort();
    const outcome = await lend({
      agentId,
      pluginId,
      chosenKey,
      signal: cancelled.signal,
      onWaiting: (isWaiting) => setRunning({ pluginId, ...(isWaiting && { cancel }) }),
    }).catch(loanFailureOf);
    if (account.aborted) return;
    if (outcome.kind === 'lent') showToast({ kind: 'success', text: say(text.shared, names) });
    if (outcome.kind === 'signed-out') showToast({ kind: 'error', text: outcome.problem });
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
