import { parseMcpConfig } from '../../foundation/mcp/mcpConfig.ts';
import { botIdOf } from '../bot-contents/contentAccess.ts';
import { pluginsOf } from '../bot-contents/pluginMethods.ts';
import { requireAnyBotFor } from '../sharing/botAccess.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { type CloudServer, serversOfPlugin } from './accountServers.ts';
import { catalogue } from './catalogue.ts';

/** Whose servers a call means: those of a Bot in one of its conversations, or without a Bot the account's own. */
export interface ServerScope {
  orvoBotAgentId?: string | undefined;
  orvoBotSessionId?: string | undefined;
}

const FIRST_CUSTOM_ID = 1_000_000;

/** What a Bot's plugins bring. Some of them are servers that its managers have described by hand. */
export function serversOfBot(account: CloudAccount, agentId: string, backendUrl: string): CloudServer[] {
  const { owner, bot } = requireAnyBotFor(account, botIdOf(account, agentId), 'use');
  return pluginsOf(owner, bot.id).flatMap(({ id, name, displayName, mcpConfigJson = '' }): CloudServer[] => {
    const listed = catalogue.find((plugin) => String(plugin.id) === id);
    if (listed) return serversOfPlugin(listed, backendUrl);
    const plugin = { id: Number(id), name, displayName, description: '', category: '', categoryKey: '' };
    return Object.entries(parseMcpConfig(mcpConfigJson)?.mcpServers ?? {}).map(([key, config], at) => ({
      id: FIRST_CUSTOM_ID + plugin.id * 10 + at,
      name: displayName,
      serverIdentifier: `plugin-${id}-${key}`,
      config,
      plugin,
      isEnabled: true,
    }));
  });
}

/** A call that names no session means the Bot's default one, which for a teammate's Bot belongs to its owner. */
export function refuseOwnersSession(
  account: CloudAccount,
  { orvoBotAgentId, orvoBotSessionId }: ServerScope,
): void {
  const { owner, name } = (orvoBotAgentId && account.bots.find(botIdOf(account, orvoBotAgentId))) || {};
  if (owner?.sessionId && !orvoBotSessionId)
    throw new Refused('forbidden', `That is ${owner.displayName}’s conversation with ${name}.`);
}
