import { use, useState } from 'react';
import type { McpListingState, McpServerSummary } from '../../../contracts/host/connectors.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { accountKeyOf } from '../../client/integrations/mcp/connectorKeys.ts';
import { configRefusalTextOf, signInProblemText } from '../../client/integrations/mcp/connectorTexts.ts';
import { botServersKey } from '../../client/integrations/mcp/mcpStore.ts';
import { useAlert } from '../../client/notices/useAlert.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { connectorConsentRequest } from '../sign-in/consent.tsx';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { awaitServerSettled, nextSignInAction } from '../catalog/installState.ts';
import { FINANCE_PLUGIN } from '../finance/financePlugin.ts';
import { defaultMicrosoftAccountType } from '../plugin-detail/microsoftAccounts.ts';
import type { CardSource } from './cardSource.ts';
import { text } from './messages.ts';
import { useDataCenterChoice } from './useDataCenterChoice.ts';

type MicrosoftAccountType = ArgsOf<'authenticateMcpServer'>['microsoftAccountType'];

export interface CardTarget {
  /** The server, where the user has it. */
  row?: McpServerSummary | undefined;
  /** Otherwise, the catalogue's entry that brings it. */
  entry?: CatalogEntry | undefined;
  connector: string;
  source: CardSource;
  cardId: string;
  agentId: string;
}

interface ConnectOptions {
  row?: McpServerSummary;
  accountKey?: string;
  microsoftAccountType?: MicrosoftAccountType;
}

/** The one action of the card: whatever it takes to connect what it offers. */
export function useConnectFromCard(target: CardTarget) {
  const say = useTranslate();
  const { mcp, banks, connectorSignIns, accountScope, experiments } = useClient();
  const shell = use(ShellActionsContext);
  const chooseDataCenter = useDataCenterChoice();
  const { raise } = useAlert();
  const [problem, setProblem] = useState<string | null>(null);
  const { source, cardId, agentId, connector } = target;

  const origin = { entryPoint: 'chat_card', cardId, cardAgentId: agentId } as const;
  const linkBank = () => banks.startLink({ origin });

  /** Returns why it went no further, or null. */
  async function signIn(listed: McpServerSummary, options: ConnectOptions): Promise<string | null> {
    if (listed.disabledByUser && listed.servedBy !== 'orvo') {
      // Only servers that the product provides have a switch. The page of any other server says that it is off, and can
      // remove it.
      shell?.openReference?.({ kind: 'mcp-server', id: listed.id }, listed.name);
      return null;
    }
    if (listed.transport === 'stdio') {
      // A command needs no sign-in, only the Bot's computer, which may be back.
      await mcp.rereadServers();
      return null;
    }
    const row = listed.disabledByUser ? await turnOn(listed) : listed;
    // If turning the server on has connected it, that is all. One that was connected before may get a further account.
    if (!row || (row !== listed && row.status === 'connected')) return null;
    const place = await chooseDataCenter(row);
    if (!place) return null;
    const microsoftAccountType =
      options.microsoftAccountType ?? defaultMicrosoftAccountType(row, experiments);
    const result = await connectorSignIns.start(
      row,
      {
        accountKey: options.accountKey ?? accountKeyOf(row),
        ...origin,
        ...(microsoftAccountType && { microsoftAccountType }),
        ...place,
        ...(source.kind === 'orvo-bot-team' && {
          orvoBotAgentId: source.agentId,
          ...(source.sessionId && { orvoBotSessionId: source.sessionId }),
        }),
      },
      source.kind === 'own' ? undefined : () => raise(connectorConsentRequest(row, source.agentId)),
    );
    return signInProblemText(result);
  }

  /** Turning it on may be enough, since its sign-in may still be good. */
  async function turnOn({ id }: McpServerSummary): Promise<McpServerSummary | undefined> {
    const { servers } = await mcp.setEnabled({ serverId: id, enabled: true });
    return servers.find((row) => row.id === id);
  }

  async function add(entry: CatalogEntry): Promise<string | null> {
    if (entry.teamAdminInstallBlocked) {
      mcp.blockedPlugins.reportConnectAttempt(entry.id);
      return say(text.adminBlocked);
    }
    if (entry.accountUnavailable) return say(text.accountUnavailable);
    if (entry.fields?.some(({ isRequired }) => isRequired)) {
      shell?.openReference?.({ kind: 'plugin', id: entry.id }, entry.displayName);
      return say(text.needsSetup);
    }
    const account = accountScope();
    const next = async ({ servers }: McpListingState): Promise<string | null> => {
      const action = nextSignInAction(entry, servers);
      if (action.kind === 'none') return null;
      if (action.kind === 'authenticate') return signIn(action.server, {});
      const settled = await awaitServerSettled(mcp.serverSnapshots, action.server.id, account);
      return settled.kind === 'settled' && settled.server.status === 'needsAuth'
        ? signIn(settled.server, {})
        : null;
    };
    const listed = await mcp.installEntry({ entryId: entry.id });
    if (entry.pluginName !== FINANCE_PLUGIN) return next(listed);
    if (!account.aborted) await linkBank();
    return null;
  }

  /** A press while another is under way does nothing. */
  const connecting = useAction(async (options: ConnectOptions) => {
    setProblem(null);
    const row = options.row ?? target.row;
    try {
      if (row) return setProblem(await signIn(row, options));
      if (source.kind === 'orvo-bot-team') {
        // The Bot's manager may have added it since.
        mcp.refreshOrvoBotAgentServers(botServersKey(source.agentId, source.sessionId));
        return setProblem(say(text.notOfTeamBot));
      }
      if (target.entry) return setProblem(await add(target.entry));
      if (!shell?.openReference) throw new Error(`No connector available to add for ${connector}`);
      shell.openReference({ kind: 'mcp-install', id: connector }, connector);
    } catch (error) {
      captureError(error, { area: 'connector-card', level: 'warning' });
      setProblem(configRefusalTextOf(error) ?? say(text.couldNotConnect));
    }
  });
  return {
    problem,
    linkBank: () => void linkBank(),
    isBusy: connecting.isPending,
    /** The row whose account is being signed in. */
    busyRow: connecting.pendingArgs?.[0].row,
    authorizeFromCard(options: ConnectOptions = {}) {
      if (!connecting.isPending) connecting.dispatch(options);
    },
  };
}
