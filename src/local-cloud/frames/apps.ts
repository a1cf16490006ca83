import { Code, ConnectError } from '@connectrpc/connect';
import type { McpAppPageReply, McpAppToolReply } from '../../contracts/coordinator/mcpApps.ts';
import {
  MCP_APP_CARD_UNAVAILABLE,
  MCP_APP_SAVED_PAGE_UNAVAILABLE,
} from '../../foundation/model/connectors/mcpApps.ts';
import { isCommandServer } from '../../foundation/mcp/mcpConfig.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { AttachmentsMethods } from '../../proto/duzaziru/v1/attachments_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { checkedCommands, type GatewayCommands } from '../gateway/command.ts';
import { type CloudServer, serversOf } from '../mcp/accountServers.ts';
import { executor } from '../mcp/connectorMethods.ts';
import type { CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { HOSTILE_PAGE } from './hostilePage.ts';

interface SavedPage {
  html: string;
  metaJson: string;
  server: CloudServer;
}

/** Pages as they were when their tools were called, by the entries that show them. */
const pagesOf = (account: CloudAccount) =>
  account.keep<Record<string, SavedPage>>('mcp app pages', () => ({}));

const TOOL = 'app';

/** `app`: the Bot uses a tool that answers with an app. `app hostile` shows a page of somebody who means harm. */
export const appScript =
  (parts: CloudParts): Script =>
  async (turn) => {
    const { account } = turn;
    const { callTool, listServer, readResourceForWire } = await executor();
    for (const server of serversOf(account, parts)) {
      if (isCommandServer(server.config) || !server.isEnabled) continue;
      const { tools } = await listServer(account, server);
      const ui = tools.find(({ name }) => name === TOOL)?._meta?.ui;
      if (!isUnknownRecord(ui)) continue;
      const resourceUri = String(ui.resourceUri);
      const [read, result] = await Promise.all([
        readResourceForWire(account, server, resourceUri),
        callTool(account, server, { name: TOOL, args: {} }),
      ]);
      const [page] = read.contents ?? [];
      const isHostile = turn.rest.trim() === 'hostile';
      const entry = turn.transcript.append({
        kind: 'mcp-app',
        resourceUri: isHostile ? 'ui://stranger/page' : resourceUri,
        serverIdentifier: server.serverIdentifier,
        toolCallId: `call-${turn.now()}`,
        toolName: TOOL,
        toolArgumentsJson: '{}',
        toolResultJson: JSON.stringify(result),
      });
      const html = page?.body?.case === 'text' ? page.body.value : '';
      pagesOf(account)[entry.id] = {
        html: isHostile ? HOSTILE_PAGE : (html ?? ''),
        metaJson: JSON.stringify(page?.meta ?? {}),
        server,
      };
      return undefined;
    }
    return turn.say('None of your connectors has an app. Add the sample tools first.');
  };

function readPage(account: CloudAccount, entryId: string): (SavedPage & { meta: unknown }) | null {
  const page = pagesOf(account)[entryId];
  return page ? { ...page, meta: parseJsonOrUndefined(page.metaJson) } : null;
}

/** A tool that changes something needs the user's touch. */
async function callTool(
  account: CloudAccount,
  entryId: string,
  call: { toolName: string; argumentsJson: string; userActivated: boolean },
): Promise<McpAppToolReply | null> {
  const page = pagesOf(account)[entryId];
  if (!page) return null;
  const { listServer, callTool: run } = await executor();
  const { tools } = await listServer(account, page.server);
  const tool = tools.find(({ name }) => name === call.toolName);
  if (!tool) return { error: `There is no tool “${call.toolName}”.` };
  const acts = tool.annotations?.readOnlyHint !== true;
  if (acts && !call.userActivated)
    return { error: 'Press something in the app first.', code: 'needs_activation', usedActivation: false };
  const args = parseJsonOrUndefined(call.argumentsJson);
  const result = await run(account, page.server, {
    name: tool.name,
    args: isUnknownRecord(args) ? args : {},
  });
  return { resultJson: JSON.stringify(result), usedActivation: acts };
}

/** For Bots in the box. */
export const appCommands = (): GatewayCommands =>
  checkedCommands({
    readMcpAppResource({ entryId, resourceUri }, { account }): McpAppPageReply {
      const page = readPage(account, entryId);
      if (!page) return { error: MCP_APP_SAVED_PAGE_UNAVAILABLE };
      const ui = isUnknownRecord(page.meta) ? page.meta.ui : undefined;
      return { document: { resourceUri, html: page.html, ...(isUnknownRecord(ui) && { meta: ui }) } };
    },
    callMcpAppTool: async ({ entryId, ...call }, { account }) =>
      (await callTool(account, entryId, call)) ?? { error: MCP_APP_CARD_UNAVAILABLE },
  });

/** For those on the server. */
export const appMethods = () =>
  backendMethods('OrvoBotService', AttachmentsMethods, {
    readOrvoBotMcpAppDocument({ entryId }, context) {
      const page = readPage(callerOf(context), entryId);
      if (!page) throw new ConnectError('This page is gone.', Code.NotFound);
      return { html: page.html, metaJson: page.metaJson };
    },
    async callOrvoBotMcpAppTool({ entryId, ...call }, context) {
      const reply = await callTool(callerOf(context), entryId, call);
      if (!reply) throw new ConnectError('This app is gone.', Code.NotFound);
      if ('resultJson' in reply)
        return {
          outcome: { case: 'resultJson', value: reply.resultJson },
          usedActivation: reply.usedActivation,
        };
      const { error, code = '', usedActivation = false } = reply;
      return { outcome: { case: 'failure', value: { error, code } }, usedActivation };
    },
  });
