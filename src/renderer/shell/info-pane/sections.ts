import type { ComponentType } from 'react';
import type { AgentPaneTab } from '../../../foundation/model/bots/agentPane.ts';
import { ManageEntrySection } from '../../bots/manage/ManageEntrySection.tsx';
import { GroupMembersSection } from '../../bots/members/GroupMembersSection.tsx';
import { CodingAgentsSection } from '../../chat/cloud-agents/CodingAgentsSection.tsx';
import { type AgentRow, canRename } from '../../client/roster/agentRow.ts';
import { canBeShared, isTeamBotSurface } from '../../client/team/teamBotRules.ts';
import { LiveBotComputerSection } from '../../computer/status/BotComputerSection.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { ThreadsSection } from '../../tasks/ThreadsSection.tsx';
import { AppRowsSection } from '../../team-bot-pages/app-rows/AppRowsSection.tsx';
import { TeamBotOverviewSection } from '../../team-bot-pages/overview/TeamBotOverviewSection.tsx';
import { VoiceChatPaneSection } from '../../voice/settings/VoiceSettingsSection.tsx';
import { IdentitySection, PermissionsSection, SettingsSection } from './overview.tsx';

// The sections that most Bots have on the first tab load with the pane: a late one would push those below it away.
const RoutineThreadsSection = lazyModule(() => import('../../tasks/RoutineThreadsSection.tsx')).component(
  (module) => module.RoutineThreadsSection,
);
const RoutinesSection = lazyModule(() => import('../../bots/manage/routines/BotRoutinesList.tsx')).component(
  (module) => module.RoutinesTab,
);

const MeetingsSection = lazyModule(() => import('../../meetings/MeetingsSection.tsx')).component(
  (module) => module.MeetingsSection,
);

const LibraryPaneGate = lazyModule(() => import('../../library/LibraryPaneGate.tsx')).component(
  (module) => module.LibraryPaneGate,
);

const BotSidePanel = lazyModule(() => import('../../bots/group-chat/BotSidePanel.tsx')).component(
  (module) => module.BotSidePanel,
);

export interface InfoPaneEntry {
  tab: AgentPaneTab;
  Section: ComponentType<{ agent: AgentRow }>;
  isShownFor?(agent: AgentRow): boolean;
}

/** One line a section, from top to bottom. A tab shows once it has one. */
export const infoPaneEntries: readonly InfoPaneEntry[] = [
  { tab: 'overview', Section: IdentitySection },
  { tab: 'overview', Section: TeamBotOverviewSection, isShownFor: isTeamBotSurface },
  {
    tab: 'overview',
    Section: ManageEntrySection,
    isShownFor: (agent) => canBeShared(agent) && !isTeamBotSurface(agent),
  },
  {
    tab: 'overview',
    Section: AppRowsSection,
    isShownFor: (agent) => !isTeamBotSurface(agent) && (agent.slackStatus ?? 'none') !== 'none',
  },
  { tab: 'overview', Section: BotSidePanel, isShownFor: (agent) => agent.isMessagingGroupBot === true },
  { tab: 'overview', Section: GroupMembersSection, isShownFor: ({ isGroup }) => isGroup },
  {
    tab: 'overview',
    Section: LiveBotComputerSection,
    isShownFor: (agent) => !agent.isGroup && agent.viewerIsOwner !== false,
  },
  { tab: 'overview', Section: ThreadsSection, isShownFor: ({ isGroup }) => !isGroup },
  { tab: 'overview', Section: CodingAgentsSection, isShownFor: ({ isGroup }) => !isGroup },
  { tab: 'routines', Section: RoutinesSection, isShownFor: ({ isGroup }) => !isGroup },
  { tab: 'routines', Section: RoutineThreadsSection, isShownFor: ({ isGroup }) => !isGroup },
  { tab: 'media', Section: LibraryPaneGate },
  { tab: 'meetings', Section: MeetingsSection },
  { tab: 'overview', Section: SettingsSection },
  {
    tab: 'overview',
    Section: VoiceChatPaneSection,
    isShownFor: (agent) => !agent.isGroup && canRename(agent),
  },
  { tab: 'overview', Section: PermissionsSection, isShownFor: canRename },
];
