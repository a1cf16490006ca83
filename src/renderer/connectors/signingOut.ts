import type { McpServerSummary } from '../../contracts/host/connectors.ts';
import { parentOfSession } from '../../foundation/model/bots/sessionIds.ts';
import { shownValue } from '../../foundation/resources/readState.ts';
import { accountKeyOf } from '../client/integrations/mcp/connectorKeys.ts';
import { botServersKey } from '../client/integrations/mcp/mcpStore.ts';
import { useAlert } from '../client/notices/useAlert.ts';
import { useClient } from '../client/useClient.tsx';
import { captureError } from '../platform/errorReports.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

/** The accounts that the user is signed in to at a server, each as a row of that server. */
export const signedInAccountsOf = (server: McpServerSummary): McpServerSummary[] =>
  server.accounts?.flatMap(({ accountKey, hasToken }) => (hasToken ? { ...server, accountKey } : [])) ??
  (server.hasDefaultSlotToken ? [server] : []);

interface BotInChat {
  agentId: string;
  botName: string;
  /** The user's own conversation with it. */
  sessionId: string;
}

/**
 * Ends the user's sign-ins to servers that belong to one Bot alone. Null if they have none. All others are in the
 * marketplace, for all of the user's Bots.
 */
export function useSignOutOfBot(
  { agentId, botName, sessionId }: BotInChat,
  servers: readonly McpServerSummary[],
): (() => void) | null {
  const say = useTranslate();
  const { mcp } = useClient();
  const alerts = useAlert();
  const listed = useStoreSelector(mcp.serverSnapshots, (state) => shownValue(state)?.servers);
  const accounts = servers
    .filter(({ id }) => listed?.every((one) => one.id !== id))
    .flatMap(signedInAccountsOf);
  const [first] = accounts;
  if (!first) return null;
  const signOut = async (left: Set<McpServerSummary>) => {
    try {
      for (const account of left) {
        await mcp.removeAccount({
          serverId: account.id,
          accountKey: accountKeyOf(account),
          orvoBotAgentId: agentId,
          ...(sessionId && { orvoBotSessionId: parentOfSession(sessionId) }),
        });
        left.delete(account);
      }
      return null;
    } catch (error) {
      captureError(error, { area: 'bot-accounts', level: 'warning' });
      return say(text.disconnectFailed);
    } finally {
      mcp.refreshOrvoBotAgentServers(botServersKey(agentId, sessionId));
    }
  };
  return () => {
    // When the user tries again after a failure, some accounts are signed out already.
    const left = new Set(accounts);
    void alerts.raise({
      kind: 'confirm',
      title: say(text.disconnectTitle, { name: first.name }),
      description: say(text.disconnectDetail, { botName }),
      confirmLabel: say(text.disconnect),
      destructive: true,
      perform: () => signOut(left),
    });
  };
}
