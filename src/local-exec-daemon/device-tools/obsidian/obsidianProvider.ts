import { readObsidianVaultPath } from '../../../foundation/durable/obsidianVault.ts';
import { log } from '../../exec/log.ts';
import { failedWith, type LocalToolSet } from '../../executor/toolSet.ts';
import { TOOL } from '../toolIds.ts';

const TOOL_IDS: readonly string[] = [TOOL.readObsidian, TOOL.writeObsidian];

/** Choosing a vault is the user's consent, so the choice is read again for each call. */
export function createObsidianProvider({ rootDir }: { rootDir: string }): LocalToolSet {
  const readVault = (accountScope: string) =>
    readObsidianVaultPath({ folder: rootDir, accountScope }, log.warn);
  return {
    offers: (toolId) => TOOL_IDS.includes(toolId),
    consentApp: () => undefined,
    localTools: async (accountScope) => ({
      device: (await readVault(accountScope))
        ? TOOL_IDS.map((toolId) => ({ toolId, state: 'ready', features: [] }))
        : [],
    }),
    async run(call, { origin, signal, refusal }) {
      const { runObsidianTool } = await import('./runObsidianTool.ts');
      const vault = await readVault(origin.accountScope);
      if (!vault) return failedWith('No Obsidian vault is chosen on this computer.');
      const refused = refusal();
      return refused === undefined ? runObsidianTool(vault, call, signal) : failedWith(refused);
    },
  };
}
