import type { BotFile, BotPlugin } from '../../../../contracts/host/botContents.ts';
import type { Skill } from '../../../../contracts/coordinator/skill.ts';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { skillTitleOf } from '../../../../foundation/model/bots/skillNames.ts';
import type { Client } from '../../../client/client.ts';
import { loginTitleOf } from '../../../commerce/vault/logins/loginDisplay.ts';
import type { ResourceRow } from '../../../platform/app-kit/surface/PieceList.tsx';

export type BotResourceKind = 'bot-file' | 'bot-skill' | 'bot-account' | 'vault-login';

/** A plugin that only waits to be connected is no account yet. */
const isConnected = ({ isBotSkills, hasConfiguredVariables, credential }: BotPlugin) =>
  !isBotSkills &&
  (hasConfiguredVariables ||
    credential?.source === 'service_account' ||
    credential?.delegated?.state === 'active');

export const botResourceRowsOf = {
  'bot-file': (files: readonly BotFile[]): ResourceRow[] =>
    files.map(({ path, name }) => ({ key: path, title: name })),
  'bot-skill': (skills: readonly Skill[], locale: string): ResourceRow[] =>
    skills.map(({ name }) => ({ key: name, title: skillTitleOf(name, locale) })),
  'bot-account': (plugins: readonly BotPlugin[]): ResourceRow[] =>
    plugins
      .filter(isConnected)
      .map(({ pluginId, displayName, name }) => ({ key: pluginId, title: displayName.trim() || name })),
  'vault-login': (logins: readonly VaultCredential[]): ResourceRow[] =>
    logins.map((login) => ({
      key: login.id,
      title: loginTitleOf(login),
      ...(login.username && { meta: login.username }),
    })),
};

/** Reads again what a Bot may have changed by itself. */
export function refreshBotResourceOf(
  client: Pick<Client, 'orvoBotFiles' | 'orvoBotPlugins' | 'workflows' | 'teamBotLogins'>,
  { agentId, serverId }: { agentId: string; serverId?: string | undefined },
  kind: BotResourceKind,
): void {
  switch (kind) {
    case 'bot-file':
      return client.orvoBotFiles.refresh(agentId);
    case 'bot-skill':
      return client.workflows.botSkills.refresh(agentId);
    case 'bot-account':
      return client.orvoBotPlugins.refresh(agentId);
    case 'vault-login':
      if (serverId) client.teamBotLogins.refresh(serverId);
  }
}
