import type { ComponentType } from 'react';
import type { TeamBotPanel } from '../client/shellActions.ts';
import { lazyModule } from '../platform/lazyModule.tsx';
import { teamBotPanel } from './teamBotPanel.tsx';

export interface TeamBotPanelProps {
  agentId: string;
  onClose(): void;
}

const skills = lazyModule(() => import('./context/panels.tsx'));
const plugins = lazyModule(() => import('./plugins/TeamBotPluginsDialog.tsx'));
const serviceAccounts = lazyModule(() => import('./service-accounts/TeamBotServiceAccountsDialog.tsx'));
const secrets = lazyModule(() => import('./plugins/secrets.tsx'));
const slackApp = lazyModule(() => import('./slack/SlackAppDialog.tsx'));

/** What opens over the chat from anywhere, each loaded on use. A panel that isn't here opens nothing. */
export const teamBotPanels: Partial<Record<TeamBotPanel, ComponentType<TeamBotPanelProps>>> = {
  skills: teamBotPanel(skills.component((module) => module.SkillsDialog)),
  files: teamBotPanel(skills.component((module) => module.FilesDialog)),
  plugins: teamBotPanel(plugins.component((module) => module.TeamBotPluginsDialog)),
  'service-accounts': teamBotPanel(
    serviceAccounts.component((module) => module.TeamBotServiceAccountsDialog),
  ),
  slack: slackApp.component((module) => module.SlackAppDialog),
  secrets: teamBotPanel(secrets.component((module) => module.TeamBotSecretsDialog)),
};
