import type { McpListingState, SharepointAccess } from '../../../contracts/host/connectors.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { isCommandServer } from '../../../foundation/mcp/mcpConfig.ts';
import { SHAREPOINT_IDENTIFIERS } from '../../../foundation/mcp/serverIds.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import {
  DEFAULT_MCP_ACCOUNT_KEY,
  normalizeMcpAccountKey,
} from '../../../foundation/model/connectors/mcpAccountKey.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import type { BackendMcpExec } from '../backendMcpExec.ts';
import type { McpServerRegistry, RowScope } from '../registry/mcpServerRegistry.ts';
import type { SignInCalls } from '../sign-in/signInCalls.ts';
import { messages } from './messages.ts';

/** Its message is meant for the user. */
class ConnectorAccountRefusal extends TambDomainError {
  override name = 'ConnectorAccountRefusal';
}

/** The user's accounts at their connectors, once they are signed in. */
export function createConnectorAccounts(deps: {
  registry: Pick<McpServerRegistry, 'resolveDisplayServer' | 'reload' | 'written'>;
  calls: Pick<SignInCalls, 'renameAccount' | 'deleteAccount'>;
  validateTokens: BackendMcpExec['validateTokens'];
  texts: Texts;
}) {
  const { registry, calls, texts } = deps;
  const refuse = (text: (typeof messages)['serverGone']) => {
    throw new ConnectorAccountRefusal(texts.say(text));
  };
  const requireRow = async (serverId: string, scope: RowScope = {}) =>
    (await registry.resolveDisplayServer(serverId, scope)) ?? refuse(messages.serverGone);

  return {
    async rename({
      serverId,
      accountKey,
      newAccountKey,
    }: ArgsOf<'renameMcpAccount'>): Promise<McpListingState> {
      const row = await requireRow(serverId);
      const [from, to] = [accountKey, newAccountKey].map(normalizeMcpAccountKey) as [string, string];
      if (row.servedBy === 'orvo') refuse(messages.productAccount);
      if (to === '') refuse(messages.accountNameMissing);
      if (to !== from && row.accounts?.some((one) => one.accountKey === to))
        refuse(messages.accountNameTaken);
      if (to !== from)
        await registry.written(
          calls.renameAccount({ serverId: Number(row.id), accountKey: from, newAccountKey: to }),
        );
      return registry.reload();
    },
    async remove({
      serverId,
      accountKey,
      orvoBotAgentId,
      orvoBotSessionId,
    }: ArgsOf<'removeMcpAccount'>): Promise<McpListingState> {
      const scope = withoutAbsent({ orvoBotAgentId, orvoBotSessionId });
      const { id, servedBy, serverIdentifier, config } = await requireRow(serverId, scope);
      await registry.written(
        calls.deleteAccount({
          ...scope,
          accountKey: normalizeMcpAccountKey(accountKey) || DEFAULT_MCP_ACCOUNT_KEY,
          serverUrl: config && !isCommandServer(config) ? config.url : '',
          ...(servedBy === 'orvo' ? { serverId: 0, serverIdentifier } : { serverId: Number(id) }),
        }),
      );
      return registry.reload();
    },
    async readSharepoint(access: ArgsOf<'getSharepointSignIn'>['access']): Promise<SharepointAccess> {
      const serverIdentifier = SHAREPOINT_IDENTIFIERS[access];
      const known = await deps.validateTokens([
        { serverUrl: '', accountKey: DEFAULT_MCP_ACCOUNT_KEY, serverIdentifier },
      ]);
      return { isSignedIn: known.some(({ hasValidToken }) => hasValidToken) };
    },
  };
}
