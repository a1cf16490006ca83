import { Code } from '@connectrpc/connect';
import {
  MCP_APP_TOOL_TIMEOUT_MS,
  type McpAppPageReply,
  type McpAppToolReply,
} from '../../../../contracts/coordinator/mcpApps.ts';
import {
  MCP_APP_CARD_UNAVAILABLE,
  MCP_APP_SAVED_PAGE_UNAVAILABLE,
  parseMcpAppResourceMeta,
} from '../../../../foundation/model/connectors/mcpApps.ts';
import { AttachmentsMethods } from '../../../../proto/duzaziru/v1/attachments_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { isConnectError } from '../../../accounts/backend/connectErrors.ts';
import { type BotClientDeps, botClient, requireField } from '../../clients/botClient.ts';
import { checkedRequests } from './checkedRequests.ts';

/** The entry of a transcript that shows the app. */
interface AppCard {
  agentId?: string;
  sessionId?: string;
  entryId?: string;
}

interface ToolCall {
  toolName: string;
  argumentsJson: string;
  userActivated: boolean;
}

export interface McpAppDocuments {
  read(request: AppCard & { resourceUri: string }): Promise<McpAppPageReply>;
  callTool(request: AppCard & ToolCall): Promise<McpAppToolReply>;
}

const AppsService = serviceOf('duzaziru.v1.OrvoBotService', AttachmentsMethods);

export function createMcpAppDocuments(deps: BotClientDeps): McpAppDocuments {
  const { service, callOptions } = botClient(AppsService, deps);
  return {
    async read({ agentId, sessionId = '', entryId, resourceUri }) {
      if (!agentId || !entryId) return { error: MCP_APP_SAVED_PAGE_UNAVAILABLE };
      const page = await unlessGone(
        service().readOrvoBotMcpAppDocument({ agentId, sessionId, entryId }, callOptions),
      );
      if (!page) return { error: MCP_APP_SAVED_PAGE_UNAVAILABLE };
      const meta = parseMcpAppResourceMeta(page.metaJson ?? '');
      return { document: { resourceUri, html: page.html, ...(meta && { meta }) } };
    },
    async callTool({ agentId, sessionId = '', entryId, ...call }) {
      if (!agentId || !entryId) return { error: MCP_APP_CARD_UNAVAILABLE };
      const reply = await unlessGone(
        service().callOrvoBotMcpAppTool(
          { agentId, sessionId, entryId, ...call },
          { timeoutMs: MCP_APP_TOOL_TIMEOUT_MS },
        ),
      );
      if (!reply) return { error: MCP_APP_CARD_UNAVAILABLE };
      const { outcome, usedActivation } = reply;
      if (outcome.case === 'resultJson') return { resultJson: outcome.value, usedActivation };
      const { error, code } = requireField('CallOrvoBotMcpAppTool', 'outcome', outcome.value);
      return { error, ...(code && { code }), usedActivation };
    },
  };
}

const unlessGone = <Reply>(call: Promise<Reply>): Promise<Reply | null> =>
  call.catch((error: unknown) => {
    if (isConnectError(error, Code.NotFound)) return null;
    throw error;
  });

export const mcpAppActions = checkedRequests({
  readMcpAppResource: (page, { access }) => createMcpAppDocuments({ access }).read(page),
  callMcpAppTool: (call, { access }) => createMcpAppDocuments({ access }).callTool(call),
});
