import { isCommandServer } from '../../../foundation/mcp/mcpConfig.ts';
import { mcpToolPermissionScope } from '../../../foundation/mcp/serverIds.ts';
import { ownMember } from '../../../foundation/validate/records.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import type { McpDisplayServer } from '../registry/displayServer.ts';
import { levelOfTool, oldNamesOf, type RenameGates, renamedToolsAt } from '../rules/renamedTools.ts';

export type ToolSettings = Pick<
  TrackedDesktopSettingsStore,
  'getMcpDisabledToolsByServerId' | 'getToolPermissions'
>;

/** Whether the user has switched the tool off, under its name or one that it had before. */
export function createToolBlocks(
  settings: ToolSettings,
  gates: RenameGates,
): (row: Pick<McpDisplayServer, 'id' | 'config'>) => (toolName: string) => boolean {
  return ({ id, config }) => {
    const rules = {
      disabled: ownMember(settings.getMcpDisabledToolsByServerId(), id) ?? [],
      tools: ownMember(settings.getToolPermissions()?.scopes ?? {}, mcpToolPermissionScope(id))?.tools,
    };
    const renamed = renamedToolsAt(config && !isCommandServer(config) ? config.url : undefined, gates);
    return (toolName) => levelOfTool([toolName, ...oldNamesOf(toolName, renamed)], rules) === 'blocked';
  };
}
