import type { CloudArea, CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { beginCarryOver } from './carryOver.ts';
import { ownMemoryMethods } from './ownMemories.ts';

const setup: Script = async ({ account, prompt, say }) => {
  const bot = account.bots.require(prompt.agentId);
  if (bot.runsOn === 'server' && !bot.memberIds && !bot.owner) beginCarryOver(account, prompt);
  else await say('Only a Bot of your own that lives on the server can move into a team. Ask Juniper.');
};

/** What a Bot takes along into a team. */
export const carryOverArea = (parts: CloudParts): CloudArea => ({
  methods: [ownMemoryMethods(parts)],
  scripts: { 'Moving into a team': { setup } },
});
