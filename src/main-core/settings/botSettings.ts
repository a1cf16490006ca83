import { type SidebarSection, SidebarSectionsModel } from '../../foundation/model/bots/sidebarSections.ts';
import type { ReviewInstructions } from '../../contracts/host/desktopSettings.ts';
import type { SettingsFile } from './settingsFile.ts';
import type { AccountSettings, SettingsRecord } from './settingsRecord.ts';

export const noReviewInstructions: ReviewInstructions = {
  isEnabled: false,
  allowInstructions: [],
  blockInstructions: [],
};

/** How the account's Bots are kept on this computer, and by which rules they work. */
export const botSettings = ({ read, set, update }: SettingsFile) => ({
  getSelectedTeam: () => read().selectedTeam,
  setSelectedTeam: (selectedTeam: SettingsRecord['selectedTeam']) => set({ selectedTeam }),

  getMountedAgentId: () => read().mountedAgentId ?? null,
  setMountedAgentId: (agentId: string | null) => set({ mountedAgentId: agentId ?? undefined }),
  getPinnedAgentIds: () => read().pinnedAgentIds,
  setPinnedAgentIds: (agentIds: readonly string[]) => set({ pinnedAgentIds: [...new Set(agentIds)] }),

  getSidebarSections: () => read().sidebarSections,
  setSidebarSections: (sections: readonly SidebarSection[]) =>
    update((settings) => ({
      ...settings,
      sidebarSections: SidebarSectionsModel.carryFolds({ sections, stored: settings.sidebarSections }),
    })),

  getComputerUseModel: () => read().computerUseModel,
  setComputerUseModel: (computerUseModel: SettingsRecord['computerUseModel']) => set({ computerUseModel }),

  getBoxRosterCensus: () => read().boxRosterCensus,
  setBoxRosterCensus: (boxRosterCensus: AccountSettings['boxRosterCensus']) =>
    update((settings) =>
      settings.boxRosterCensus === boxRosterCensus ? null : { ...settings, boxRosterCensus },
    ),

  getAutoReviewInstructions: () => read().autoReviewInstructions ?? noReviewInstructions,
  setAutoReviewInstructions(given: ReviewInstructions) {
    const autoReviewInstructions = normalizeReviewInstructions(given);
    const { isEnabled, allowInstructions, blockInstructions } = autoReviewInstructions;
    const onlyBlocks = isEnabled && allowInstructions.length === 0 && blockInstructions.length > 0;
    set({ autoReviewInstructions }, { mayReplaceUnreadable: onlyBlocks });
  },
});

export const normalizeReviewInstructions = (instructions: ReviewInstructions): ReviewInstructions => ({
  ...instructions,
  allowInstructions: distinctRules(instructions.allowInstructions),
  blockInstructions: distinctRules(instructions.blockInstructions),
});

const distinctRules = (rules: readonly string[]): string[] => [
  ...new Set(rules.map((rule) => rule.trim()).filter((rule) => rule !== '')),
];
