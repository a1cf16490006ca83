import { type ComponentType, createElement } from 'react';
import type { TeamBotPanel, TeamBotPlace } from '../client/shellActions.ts';
import { lazyModule } from '../platform/lazyModule.tsx';
import { teamBotPanel } from './teamBotPanel.tsx';

export interface TeamBotPanelProps extends Omit<TeamBotPlace, 'panel'> {
  onClose(): void;
}

const skills = lazyModule(() => import('./skills-and-files/panels.tsx'));
const plugins = lazyModule(() => import('./plugins/TeamBotPluginsDialog.tsx'));
const serviceAccounts = lazyModule(() => import('./service-accounts/TeamBotServiceAccountsDialog.tsx'));
const secrets = lazyModule(() => import('./plugins/secrets.tsx'));
const slackApp = lazyModule(() => import('./slack/SlackAppDialog.tsx'));
const teamsApp = lazyModule(() => import('./teams/TeamsAppDialog.tsx'));
const overview = lazyModule(() => import('./configure/TeamBotOverviewPanel.tsx'));

const toolPanels = {
  skills: teamBotPanel(skills.component((module) => module.SkillsDialog)),
  files: teamBotPanel(skills.component((module) => module.FilesDialog)),
  plugins: teamBotPanel(plugins.component((module) => module.TeamBotPluginsDialog)),
  'service-accounts': teamBotPanel(
    serviceAccounts.component((module) => module.TeamBotServiceAccountsDialog),
  ),
  slack: slackApp.component((module) => module.SlackAppDialog),
  teams: teamBotPanel(teamsApp.component((module) => module.TeamsAppDialog)),
  secrets: teamBotPanel(secrets.component((module) => module.TeamBotSecretsDialog)),
};
const OverviewPanel = overview.component((module) => module.TeamBotOverviewPanel);

/** What opens over the chat from anywhere, each loaded on use. A panel that isn't here opens nothing. */
export const teamBotPanels: Partial<Record<TeamBotPanel, ComponentType<TeamBotPanelProps>>> = {
  ...toolPanels,
  details: teamBotPanel((props) =>
    createElement(OverviewPanel, { ...props, panels: toolPanels, panel: props.opens ?? null }),
  ),
};
