import type { RoutineOfBot } from '../../../contracts/coordinator/routine.ts';
import type { MediaMatch, MessageMatch } from '../../../contracts/coordinator/searchResults.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import {
  agentDisplayName,
  botLabel,
  type DisplayName,
} from '../../../foundation/model/bots/agentDisplayName.ts';
import { lastEntryPreviewText } from '../../../foundation/model/previews/entryPreview.ts';
import type { LibraryPage } from '../../../contracts/host/library.ts';
import { pageKeyOf } from '../../../contracts/host/libraryPin.ts';
import type { AgentTask } from '../../client/activity/threadMarks.ts';
import type { PaletteCommand } from '../../client/paletteCommand.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import type { CatalogEntry } from '../../connectors/catalog/catalogEntry.ts';
import { text } from './messages.ts';

export type PaletteItem =
  | { kind: 'agent'; agent: AgentRow; display: DisplayName }
  | { kind: 'thread'; agentId: string; task: AgentTask }
  | ({ kind: 'routine'; schedule: string } & RoutineOfBot)
  | { kind: 'command'; command: PaletteCommand }
  | { kind: 'plugin'; plugin: CatalogEntry }
  | { kind: 'page'; page: LibraryPage }
  | { kind: 'message'; match: MessageMatch }
  | { kind: 'file'; file: MediaMatch }
  | { kind: 'link'; link: { url: string } };

/** In the order of the list. What has to be asked for comes last, so that its arrival moves no row. */
export const PALETTE_SECTIONS = [
  'bots',
  'actions',
  'settings',
  'developer',
  'pages',
  'plugins',
  'routines',
  'messages',
  'files',
  'links',
] as const;

export type PaletteSection = (typeof PALETTE_SECTIONS)[number];

export function paletteItemKey(item: PaletteItem): string {
  switch (item.kind) {
    case 'agent':
      return `agent:${item.agent.id}`;
    case 'thread':
      return `thread:${item.agentId}:${item.task.id}`;
    case 'routine':
      return `routine:${item.agentId}:${item.automation.id}`;
    case 'command':
      return `command:${item.command.id}`;
    case 'plugin':
      return `plugin:${item.plugin.id}`;
    case 'page':
      return pageKeyOf(item.page);
    case 'message':
      return `message:${item.match.agentId}:${item.match.entryId}`;
    case 'file':
      return `file:${item.file.agentId}:${item.file.entryId}`;
    case 'link':
      return `link:${item.link.url}`;
  }
}

const sectionOfKind = {
  agent: 'bots',
  thread: 'bots',
  plugin: 'plugins',
  page: 'pages',
  routine: 'routines',
  message: 'messages',
  file: 'files',
  link: 'links',
} as const;

export function paletteItemSection(item: PaletteItem): PaletteSection {
  if (item.kind !== 'command') return sectionOfKind[item.kind];
  if (item.command.breadcrumb) return 'settings';
  return item.command.group === 'developer' ? 'developer' : 'actions';
}

export function paletteItemTimestamp(item: PaletteItem): number | null {
  if (item.kind === 'thread') return item.task.updatedAtMs || null;
  if (item.kind === 'page') return item.page.updatedAtMs;
  const found = item.kind === 'message' ? item.match : item.kind === 'file' ? item.file : null;
  return found && found.timestampMs > 0 ? found.timestampMs : null;
}

const isTeamBot = (agent: AgentRow) => !agent.isGroup && agent.visibility === 'team';

export function paletteItemTypeLabel({ say }: Texts, item: PaletteItem): string {
  if (item.kind !== 'agent') return say(text[item.kind === 'command' ? 'action' : item.kind]);
  return say(item.agent.isGroup ? text.group : isTeamBot(item.agent) ? text.teamBot : text.bot);
}

const visibilities = {
  private: text.private,
  team: text.sharedWithTeam,
  public: text.anyoneWithLink,
};

/** The second line of a row. */
export function paletteItemDetail(
  texts: Texts,
  item: PaletteItem,
  agentsById: ReadonlyMap<string, AgentRow>,
  showsPublicDescriptions = false,
): string {
  const nameOf = (agentId: string) => {
    const agent = agentsById.get(agentId);
    const rows = agent?.isGroup ? [...agentsById.values()] : [];
    return agent ? agentDisplayName(agent, rows, texts).name : '';
  };
  switch (item.kind) {
    case 'agent': {
      const { agent, display } = item;
      if (agent.isGroup)
        return agent.memberIds
          .flatMap((id) => agentsById.get(id) ?? [])
          .map((member) => botLabel(member, texts))
          .filter((name) => name !== display.name)
          .join(', ');
      if (!isTeamBot(agent))
        return lastEntryPreviewText(agent.lastEntry, agent.lastMessagePreviewSource, texts);
      if (showsPublicDescriptions) return agent.publicDescription?.trim() ?? '';
      const owner = agent.viewerIsOwner === false && agent.ownerDisplayName;
      return owner ? texts.say(text.sharedBy, { owner }) : texts.say(text.sharedWithTeam);
    }
    case 'thread':
      return nameOf(item.agentId);
    case 'routine':
      return [item.schedule, nameOf(item.agentId)].filter(Boolean).join(' · ');
    case 'command':
      return item.command.detail ?? '';
    case 'plugin':
      return item.plugin.description;
    case 'page':
      return item.page.visibility === 'unknown' ? '' : texts.say(visibilities[item.page.visibility]);
    case 'message': {
      const { agentId, role } = item.match;
      const [yours, theirs] = agentsById.get(agentId)?.isGroup
        ? [text.yoursInGroup, text.theirsInGroup]
        : [text.yoursToBot, text.theirs];
      return texts.say(role === 'user' ? yours : theirs, { chat: nameOf(agentId) });
    }
    case 'file': {
      const { agentId, width, height } = item.file;
      return [nameOf(agentId), width && height && `${width}×${height}`].filter(Boolean).join(' · ');
    }
    case 'link':
      return '';
  }
}
