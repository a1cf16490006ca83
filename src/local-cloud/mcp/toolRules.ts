import type { Tool } from '@modelcontextprotocol/client';
import { isCommandServer } from '../../foundation/mcp/mcpConfig.ts';
import { mcpToolPermissionScope, orvoServerId } from '../../foundation/mcp/serverIds.ts';
import {
  parseToolPermissions,
  type ToolPermissionLevel,
} from '../../foundation/model/connectors/toolPermissions.ts';
import { ownMember } from '../../foundation/validate/records.ts';
import { OrvoBotToolPermission as Level } from '../../proto/duzaziru/v1/user_settings_pb.js';
import { pushedSettingsOf } from '../box/hostCommands.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { CloudServer } from './accountServers.ts';

export interface ToolPolicy {
  tools: Record<string, Level>;
  reads: Level;
  writes: Level;
}

/** What the backend knows of the user's rules, by server. */
export const toolPoliciesOf = (account: CloudAccount) =>
  account.keep('tool permissions', () => ({ byServer: {} as Record<string, ToolPolicy> }));

const serverIdOf = ({ id, serverIdentifier }: CloudServer) =>
  id === 0 ? orvoServerId(serverIdentifier) : String(id);

/** What the user wants Bots to heed when they use the server. */
export const instructionsFor = (account: CloudAccount, server: CloudServer): string =>
  ownMember<string>(pushedSettingsOf(account).mcpCustomInstructionsByServerId, serverIdOf(server)) ?? '';

interface Rules {
  disabled: readonly unknown[];
  tools: Readonly<Record<string, unknown>>;
  reads: unknown;
  writes: unknown;
}

/** The user's rules for a server: the backend's, or for a server of the box, those that were pushed to the box. */
function rulesFor(account: CloudAccount, server: CloudServer): Rules {
  const serverId = serverIdOf(server);
  if (!isCommandServer(server.config)) {
    const { tools = {}, reads, writes } = ownMember(toolPoliciesOf(account).byServer, serverId) ?? {};
    return { disabled: [], tools, reads, writes };
  }
  const { mcpDisabledToolsByServerId, toolPermissions } = pushedSettingsOf(account);
  const disabled = ownMember<unknown>(mcpDisabledToolsByServerId, serverId);
  const policy = ownMember(parseToolPermissions(toolPermissions).scopes, mcpToolPermissionScope(serverId));
  const { tools = {}, reads, writes } = policy ?? {};
  return { disabled: Array.isArray(disabled) ? disabled : [], tools, reads, writes };
}

const isLevel = (level: unknown, wire: Level, word: ToolPermissionLevel) => level === wire || level === word;

export function isSwitchedOff(account: CloudAccount, server: CloudServer, tool: string): boolean {
  const { disabled, tools } = rulesFor(account, server);
  return disabled.includes(tool) || isLevel(ownMember(tools, tool), Level.BLOCKED, 'blocked');
}

/** Whether a Bot has to ask before it uses the tool. A tool without a level of its own has that of its kind. */
export function needsApproval(
  account: CloudAccount,
  server: CloudServer,
  { name, annotations }: Pick<Tool, 'name' | 'annotations'>,
): boolean {
  const { tools, reads, writes } = rulesFor(account, server);
  const ofKind = annotations?.readOnlyHint ? reads : writes;
  return isLevel(ownMember(tools, name) ?? ofKind, Level.NEEDS_APPROVAL, 'needs_approval');
}
