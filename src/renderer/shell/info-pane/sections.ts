import type { ComponentType } from 'react';
import type { AgentPaneTab } from '../../../foundation/model/bots/agentPane.ts';
import { GroupMembersSection } from '../../bots/members/GroupMembersSection.tsx';
import { type AgentRow, canRename } from '../../client/roster/agentRow.ts';
import { canBeShared, isTeamBotSurface } from '../../client/team/teamBotTests.ts';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { IdentitySection, PermissionsSection, SettingsSection } from './overview.tsx';

const ComputerSection = lazyModule(() => import('../../computer/status/BotComputerSection.tsx')).component(
  (module) => module.LiveBotComputerSection,
);

const ThreadsSection = lazyModule(() => import('../../tasks/ThreadsSection.tsx')).component(
  (module) => module.ThreadsSection,
);
const CodingAgentsSection = lazyModule(
  () => import('../../chat/cloud-agents/CodingAgentsSection.tsx'),
).component((module) => module.CodingAgentsSection);
const RoutineThreadsSection = lazyModule(() => import('../../tasks/RoutineThreadsSection.tsx')).component(
  (module) => module.RoutineThreadsSection,
);
const RoutinesSection = lazyModule(() => import('../../bots/manage/routines/BotRoutinesList.tsx')).component(
  (module) => module.RoutinesTab,
);

const VoiceChatSection = lazyModule(() => import('../../voice/settings/VoiceSettingsSection.tsx')).component(
  (module) => module.VoiceChatPaneSection,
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

const ManageEntrySection = lazyModule(() => import('../../bots/manage/ManageEntrySection.tsx')).component(
  (module) => module.ManageEntrySection,
);

const TeamBotOverviewSection = lazyModule(
  () => import('../../team-bot-pages/overview/TeamBotOverviewSection.tsx'),
).component((module) => module.TeamBotOverviewSection);

const AppRowsSection = lazyModule(() => import('../../team-bot-pages/app-rows/AppRowsSection.tsx')).component(
  (module) => module.AppRowsSection,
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
    Section: ComputerSection,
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
    Section: VoiceChatSection,
    isShownFor: (agent) => !agent.isGroup && canRename(agent),
  },
  { tab: 'overview', Section: PermissionsSection, isShownFor: canRename },
];
