import type { RoomPerson } from '../../../avatars/avatarClient.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import type { MentionRecent } from '../../../client/ui-state/accountRecord.ts';

// What the owner of an editor gives its menus. The menus ask for everything at each key press, so they don't have to
// follow any changes.

export interface ToolIconReference {
  iconId?: string | undefined;
  iconUrl?: string | undefined;
}

export interface MenuSkill {
  id: string;
  name: string;
  displayLabel: string;
  description: string;
  /** A skill that has one is a routine. */
  trigger?: { scheduleDescription: string };
}

export interface MenuAction {
  id: string;
  label: string;
  detail?: string;
  run(): void;
}

interface ListedTool {
  name: string;
  status?: string;
  icon?: ToolIconReference;
}

export type ToolItem =
  | (ListedTool & { kind: 'reference'; referenceId: string; keywords: readonly string[] })
  | (ListedTool & {
      kind: 'server';
      serverId: string;
      serverIdentifier: string;
      accountKey: string;
      url?: string;
    });

/** Stands for tools that are still loading, or failed to. */
export interface ToolStateRow {
  kind: 'state';
  label: string;
}

export type ToolListItem = ToolItem | ToolStateRow;

export interface MentionRoster {
  agents: readonly AgentRow[];
  people: readonly RoomPerson[];
  canMentionEveryone: boolean;
}

export interface SkillSources {
  getSkills(): readonly MenuSkill[];
  resolveSkillIcon(skill: MenuSkill): ToolIconReference | undefined;
}

export interface MentionOptions extends SkillSources {
  /** Null when the routines have been read. The menu shows Bots even before that. */
  loadRoutines?(): Promise<unknown> | null;
  /** Null unless the connectors are being read. Those that couldn't be read are tried again when a menu opens. */
  loadTools?(query: string): Promise<unknown> | null;
  getRoster(): MentionRoster;
  getMcpSection(): readonly ToolListItem[];
  getRecents(): readonly MentionRecent[];
  onChosen(recent: MentionRecent): void;
}

export interface SkillOptions extends SkillSources {
  /** The menu waits for this while the skills are still to be read. */
  loadSkills?(): Promise<unknown> | null;
  getActions(): readonly MenuAction[];
}

export interface EmojiOptions {
  getRecentIds(): readonly string[];
  onChosen(emojiId: string): void;
}
