import { mapValues } from '../../foundation/mapValues.ts';
import {
  mergeToolPermissions,
  parseToolPermissions,
  type ToolPermissions,
} from '../../foundation/model/connectors/toolPermissions.ts';
import { ownMember } from '../../foundation/validate/records.ts';
import type { SettingsFile } from './settingsFile.ts';

type Texts = Readonly<Record<string, string>>;

/** What the user has told the Bots about their servers. */
export interface McpSettings {
  instructions: Texts;
  disabledTools: Readonly<Record<string, readonly string[]>>;
  /** The scopes of the tool permissions. */
  scopes: ToolPermissions['scopes'];
}

/** What the user told the Bots about a server is stored under the server's id; earlier builds used its shown name. */
export const mcpSettings = ({ read, set, update }: SettingsFile) => ({
  getMcpBoxServers: () => read().mcpBoxServers,
  setMcpBoxServers: (names: readonly string[]) => set({ mcpBoxServers: [...new Set(names)] }),

  getMcpDisabledToolsByServerId: () => read().mcpDisabledToolsByServerId,
  setMcpDisabledToolsByServerId(disabled: Readonly<Record<string, readonly string[]>>) {
    const mcpDisabledToolsByServerId = Object.fromEntries(
      Object.entries(disabled).flatMap(([serverId, tools]) => {
        const named = new Set(tools.filter((tool) => tool !== ''));
        return named.size > 0 ? [[serverId, [...named]]] : [];
      }),
    );
    const disablesAny = Object.keys(mcpDisabledToolsByServerId).length > 0;
    set({ mcpDisabledToolsByServerId }, { mayReplaceUnreadable: disablesAny });
  },

  getToolPermissions(): ToolPermissions | undefined {
    const { toolPermissions } = read();
    return toolPermissions && parseToolPermissions(toolPermissions);
  },
  setToolPermissions: (permissions?: ToolPermissions) =>
    update((settings) => ({
      ...settings,
      toolPermissions:
        permissions && Object.keys(permissions.scopes).length > 0
          ? mergeToolPermissions(settings.toolPermissions, permissions)
          : undefined,
    })),

  getMcpSettingsInBox: () => read().mcpSettingsInBox,
  setMcpSettingsInBox: ({ instructions, disabledTools, scopes }: McpSettings) =>
    set({
      mcpSettingsInBox: {
        instructions,
        disabledTools: mapValues(disabledTools, (tools) => [...tools]),
        scopes,
      },
    }),

  getMcpPluginsBackfilled: () => read().mcpPluginsBackfilled === true,
  setMcpPluginsBackfilled: (mcpPluginsBackfilled: boolean) => set({ mcpPluginsBackfilled }),

  getMcpCustomInstructions: () => read().mcpCustomInstructions,
  setMcpCustomInstructions: (mcpCustomInstructions: Texts) => set({ mcpCustomInstructions }),
  getMcpCustomInstructionsByServerId: () => read().mcpCustomInstructionsByServerId,
  setMcpCustomInstructionsByServerId: (mcpCustomInstructionsByServerId: Texts) =>
    set({ mcpCustomInstructionsByServerId }),
  getRawMcpCustomInstruction: (displayName: string) => ownMember(read().mcpCustomInstructions, displayName),
  getRawMcpCustomInstructionByServerId: (serverId: string) =>
    ownMember(read().mcpCustomInstructionsByServerId, serverId),

  setMcpCustomInstruction: (displayName: string, value: string) =>
    update((settings) => ({
      ...settings,
      mcpCustomInstructions: withNamed(settings.mcpCustomInstructions, displayName, value),
    })),
  deleteMcpCustomInstruction: (displayName: string) =>
    update(({ mcpCustomInstructions, ...settings }) =>
      Object.hasOwn(mcpCustomInstructions, displayName)
        ? { ...settings, mcpCustomInstructions: without(mcpCustomInstructions, displayName) }
        : null,
    ),

  setMcpCustomInstructionByServerId: ({
    serverId,
    displayName,
    value,
    mirrorLegacyName,
  }: {
    serverId: string;
    displayName: string;
    value: string;
    mirrorLegacyName: boolean;
  }) =>
    update((settings) => ({
      ...settings,
      mcpCustomInstructionsByServerId: { ...settings.mcpCustomInstructionsByServerId, [serverId]: value },
      mcpCustomInstructions: mirrorLegacyName
        ? withNamed(settings.mcpCustomInstructions, displayName, value)
        : without(settings.mcpCustomInstructions, displayName),
    })),
  migrateMcpCustomInstructionToServerId: ({
    serverId,
    displayName,
  }: {
    serverId: string;
    displayName: string;
  }) =>
    update((settings) => {
      const byServerId = settings.mcpCustomInstructionsByServerId;
      const named = ownMember(settings.mcpCustomInstructions, displayName);
      if (Object.hasOwn(byServerId, serverId) || named === undefined) return null;
      return { ...settings, mcpCustomInstructionsByServerId: { ...byServerId, [serverId]: named } };
    }),
  deleteMcpCustomInstructionByServerId: ({
    serverId,
    displayName,
    deleteLegacyName,
  }: {
    serverId: string;
    displayName: string;
    deleteLegacyName: boolean;
  }) =>
    update((settings) => ({
      ...settings,
      mcpCustomInstructionsByServerId: without(settings.mcpCustomInstructionsByServerId, serverId),
      mcpCustomInstructions: deleteLegacyName
        ? without(settings.mcpCustomInstructions, displayName)
        : settings.mcpCustomInstructions,
    })),
});

const without = (texts: Texts, key: string): Record<string, string> =>
  Object.fromEntries(Object.entries(texts).filter(([name]) => name !== key));

/** No server brings instructions of its own that an empty text could override. */
const withNamed = (texts: Texts, displayName: string, value: string): Record<string, string> =>
  value.trim() === '' ? without(texts, displayName) : { ...texts, [displayName]: value };
