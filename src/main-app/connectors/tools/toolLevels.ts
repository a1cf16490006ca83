import { mcpToolPermissionScope } from '../../../foundation/mcp/serverIds.ts';
import type { ToolPermissionLevel } from '../../../foundation/model/connectors/toolPermissions.ts';
import { ownMember } from '../../../foundation/validate/records.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import type { McpDisplayServer } from '../registry/displayServer.ts';
import { levelOfTool, oldNamesOf, renamedToolsOf, type ToolRuleGates } from './renamedTools.ts';

export type ToolSettings = Pick<
  TrackedDesktopSettingsStore,
  'getMcpDisabledToolsByServerId' | 'getToolPermissions'
>;

type RuledServer = Pick<McpDisplayServer, 'id' | 'config'>;

export interface ServerToolLevels {
  /** The tool's own level, under its name or one that it had before. */
  levelOf(toolName: string): ToolPermissionLevel | undefined;
  reads?: ToolPermissionLevel | undefined;
  writes?: ToolPermissionLevel | undefined;
}

/** What the user has decided about the tools of a server. */
export function createToolLevels(
  settings: ToolSettings,
  gates: ToolRuleGates,
): (server: RuledServer) => ServerToolLevels {
  return (server) => {
    const { id } = server;
    const policy = ownMember(settings.getToolPermissions()?.scopes ?? {}, mcpToolPermissionScope(id));
    const rules = {
      disabled: ownMember(settings.getMcpDisabledToolsByServerId(), id) ?? [],
      tools: policy?.tools,
    };
    const renamed = renamedToolsOf(server, gates);
    return {
      levelOf: (toolName) => levelOfTool([toolName, ...oldNamesOf(toolName, renamed)], rules),
      reads: policy?.reads,
      writes: policy?.writes,
    };
  };
}
