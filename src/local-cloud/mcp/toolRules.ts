import { isCommandServer } from '../../foundation/mcp/mcpConfig.ts';
import { mcpToolPermissionScope, orvoServerId } from '../../foundation/mcp/serverIds.ts';
import { parseToolPermissions } from '../../foundation/model/connectors/toolPermissions.ts';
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

/** Whether the user has switched a tool off: as the backend knows it, or for a server of the box, as that was told. */
export function isSwitchedOff(account: CloudAccount, server: CloudServer, tool: string): boolean {
  const { id, serverIdentifier, config } = server;
  const serverId = id === 0 ? orvoServerId(serverIdentifier) : String(id);
  if (!isCommandServer(config))
    return ownMember(toolPoliciesOf(account).byServer, serverId)?.tools[tool] === Level.BLOCKED;
  const { mcpDisabledToolsByServerId, toolPermissions } = pushedSettingsOf(account);
  const disabled = ownMember<unknown>(mcpDisabledToolsByServerId, serverId);
  const { scopes } = parseToolPermissions(toolPermissions);
  return (
    (Array.isArray(disabled) && disabled.includes(tool)) ||
    ownMember(scopes, mcpToolPermissionScope(serverId))?.tools[tool] === 'blocked'
  );
}
