import { randomUUID } from 'node:crypto';
import type { CallToolResult, Tool } from '@modelcontextprotocol/client';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { isCommandServer } from '../../foundation/mcp/mcpConfig.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { askFor } from '../agent-requests/approvals.ts';
import { targetedFieldOf } from '../agent-requests/targetedAsks.ts';
import type { CloudParts } from '../parts.ts';
import type { Script, Turn } from '../scripted-bot/turn.ts';
import { type CloudServer, serversOf } from './accountServers.ts';
import { allowServer, needsGrant } from './allowedServers.ts';
import { boxServersOf } from './boxCommands.ts';
import { executor } from './connectorMethods.ts';
import { instructionsFor, needsApproval } from './toolRules.ts';

/** `mcp add 2 3`, `mcp get_issue {"owner": "ada", …}`, `mcp Workbench: add 2 3`: the Bot uses a connector's tool. */
export const mcpScript =
  (parts: CloudParts): Script =>
  async (turn) => {
    const [, serverName, toolName = '', given = ''] =
      /^(?:([^:{]+):\s*)?(\S*)\s*(.*)$/s.exec(turn.rest) ?? [];
    const named = serversOf(turn.account, parts).find((server) => isCalled(server, serverName));
    if (named && needsGrant(turn.account, named)) {
      const answer = await askToUse(turn, named);
      if (answer === undefined) return;
      if (answer === 'skipped') return turn.say('All right, I’ll do without it.');
      allowServer(turn.account, named.serverIdentifier);
    }
    const found = await findTool(turn, parts, { serverName, toolName });
    if (!found) return turn.say(`None of your connectors offers me \`${toolName}\`. Try \`mcp add 2 3\`.`);
    const { server, tool } = found;
    if (needsApproval(turn.account, server, tool)) {
      const answer = await askFor(turn, 'auto-review-approval', {
        surface: 'mcp',
        toolAction: { serverName: server.name },
        details: [{ label: 'Tool', value: tool.name }],
      });
      if (answer === undefined) return;
      if (answer === 'denied') return turn.say('All right, I left it alone.');
    }
    const { callTool } = await executor();
    const call = { name: tool.name, args: argumentsOf(tool, given) };
    turn.doing({ kind: 'tool', tool: `mcp_${server.plugin?.name ?? server.name}_${tool.name}` });
    const told = instructionsFor(turn.account, server);
    const heeded = told && `\n\nYou told me: “${told}”`;
    const answer = await callTool(turn.account, server, call).then(
      (result) => `${readable(textOf(result))}\n\n— \`${tool.name}\` of ${server.name}${heeded}`,
      (error: unknown) => `I can’t do that. ${errorMessage(error)}`,
    );
    turn.doing(null);
    await turn.say(answer);
  };

const isCalled = ({ name }: CloudServer, wanted: string | undefined) =>
  name.toLowerCase() === wanted?.trim().toLowerCase();

function askToUse(turn: Turn, { id, name }: CloudServer): Promise<string | undefined> {
  const ask = { requestId: randomUUID(), serverId: String(id), serverName: name };
  const message = (status: string) => ({ type: 'connector-grant', ask: { ...ask, status } });
  return turn.ask({
    message: message('pending'),
    entry: targetedFieldOf(turn),
    reason: `Asks to use ${name}`,
    skipped: { message: message('expired') },
  });
}

/** Asks one server after the other, the user's own first. */
async function findTool(
  { account }: Turn,
  parts: CloudParts,
  { serverName, toolName }: { serverName: string | undefined; toolName: string },
): Promise<{ server: CloudServer; tool: Tool } | undefined> {
  const { listServer } = await executor();
  const remote = serversOf(account, parts).filter(
    (server) => server.isEnabled && !isCommandServer(server.config),
  );
  for (const server of [...remote, ...boxServersOf(account, parts)]) {
    if (serverName && !isCalled(server, serverName)) continue;
    const { tools } = await listServer(account, server);
    const tool = tools.find(({ name }) => name === toolName);
    if (tool) return { server, tool };
  }
  return undefined;
}

/** `given` holds a record, or one word for each argument. */
function argumentsOf({ inputSchema }: Tool, given: string): Record<string, unknown> {
  const record = parseJsonOrUndefined(given);
  if (isUnknownRecord(record)) return record;
  const words = given.split(/\s+/);
  return Object.fromEntries(
    Object.entries(inputSchema.properties ?? {}).flatMap(([name, schema], at) => {
      const word = words[at];
      if (!word) return [];
      return [[name, isUnknownRecord(schema) && schema.type === 'number' ? Number(word) : word]];
    }),
  );
}

/** Turns a record into a list, so that its links can be followed. */
function readable(text: string): string {
  const record = parseJsonOrUndefined(text);
  if (!isUnknownRecord(record)) return text;
  return Object.entries(record)
    .map(([name, value]) => `- ${name}: ${String(value)}`)
    .join('\n');
}

const textOf = ({ content }: CallToolResult) =>
  content.map((block) => (block.type === 'text' ? block.text : `(${block.type})`)).join('\n');
