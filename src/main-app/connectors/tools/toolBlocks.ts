import { mcpToolPermissionScope } from '../../../foundation/mcp/serverIds.ts';
import { ownMember } from '../../../foundation/validate/records.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import type { McpDisplayServer } from '../registry/displayServer.ts';
import { levelOfTool, oldNamesOf, renamedToolsOf, type ToolRuleGates } from '../rules/renamedTools.ts';

export type ToolSettings = Pick<
  TrackedDesktopSettingsStore,
  'getMcpDisabledToolsByServerId' | 'getToolPermissions'
>;

/** Whether the user has switched the tool off, under its name or one that it had before. */
export function createToolBlocks(
  settings: ToolSettings,
  gates: ToolRuleGates,
): (row: Pick<McpDisplayServer, 'id' | 'config'>) => (toolName: string) => boolean {
  return (server) => {
    const { id } = server;
    const rules = {
      disabled: ownMember(settings.getMcpDisabledToolsByServerId(), id) ?? [],
      tools: ownMember(settings.getToolPermissions()?.scopes ?? {}, mcpToolPermissionScope(id))?.tools,
    };
    const renamed = renamedToolsOf(server, gates);
    return (toolName) => levelOfTool([toolName, ...oldNamesOf(toolName, renamed)], rules) === 'blocked';
  };
}
