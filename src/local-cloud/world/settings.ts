import type {
  OrvoBotUserAutoReviewInstructions,
  OrvoBotZellToolAccess,
} from '../../proto/duzaziru/v1/user_settings_pb.js';
import type { CloudAccount } from './accounts.ts';

export interface Section {
  id: string;
  name: string;
  agentIds: string[];
}

/** What follows the user from device to device. The box reads and writes the backend's copy. */
export interface Settings {
  hasSeenOnboarding: boolean;
  pinnedAgents?: { agentIds: string[] };
  sidebarSections?: { sections: Section[] };
  mainAgentId?: string;
  zellToolAccess?: OrvoBotZellToolAccess;
  autoReviewInstructions?: Pick<
    OrvoBotUserAutoReviewInstructions,
    'isEnabled' | 'allowInstructions' | 'blockInstructions' | 'approvalMode'
  >;
}

/** The backend announces changes to any cart, to pins in a library and to the rules for connectors as changed settings too. */
export type SettingsField = keyof Settings | 'cart' | 'libraryPins' | 'mcpServers';

export const settingsOf = (account: CloudAccount): Settings =>
  account.keep<Settings>('settings', () => ({ hasSeenOnboarding: true }));

/**
 * The main Bot before the last change; empty if there was none. Reads still name it, unless they say that they follow
 * the change.
 */
export const formerMainBotOf = (account: CloudAccount) =>
  account.keep<{ id?: string }>('former main Bot', () => ({}));

export function changeSettings(account: CloudAccount, wanted: Partial<Settings>): Settings {
  const settings = settingsOf(account);
  const fields = (Object.keys(wanted) as (keyof Settings)[]).filter(
    (field) => JSON.stringify(wanted[field]) !== JSON.stringify(settings[field]),
  );
  if (fields.includes('mainAgentId')) formerMainBotOf(account).id = settings.mainAgentId ?? '';
  Object.assign(settings, wanted);
  if (fields.length > 0) account.changes.tell({ kind: 'settings', fields });
  return settings;
}

export const plainSections = (
  sections: readonly { id: string; name: string; agentIds: readonly string[] }[],
) => ({
  sections: sections.map(({ id, name, agentIds }): Section => ({ id, name, agentIds: [...agentIds] })),
});

/** Takes a deleted Bot out of pins and sections. */
export function removeFromSidebar(account: CloudAccount, agentId: string): void {
  const { pinnedAgents, sidebarSections } = settingsOf(account);
  const without = <Holder extends { agentIds: string[] }>(holder: Holder): Holder => ({
    ...holder,
    agentIds: holder.agentIds.filter((id) => id !== agentId),
  });
  changeSettings(account, {
    ...(pinnedAgents && { pinnedAgents: without(pinnedAgents) }),
    ...(sidebarSections && { sidebarSections: { sections: sidebarSections.sections.map(without) } }),
  });
}
