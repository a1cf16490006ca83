import {
  EnsureOrvoBotDefaultMainAgentResponse_Outcome as Outcome,
  UserProfileMethods,
} from '../../proto/duzaziru/v1/user_profile_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { requireBotFor } from '../sharing/botAccess.ts';
import { Refused } from '../world/refused.ts';
import { changeSettings, settingsOf } from '../world/settings.ts';
import { botIds, startingBotIdFor } from '../world/setup/startingIds.ts';
import { createBot, introduce } from './creation.ts';

/** The main Bot lives on the server, so that it answers while the box sleeps. */
export const mainBotMethods = backendMethods('OrvoBotService', UserProfileMethods, {
  setOrvoBotMainAgent({ agentId }, context) {
    const account = callerOf(context);
    const { bot } = requireBotFor(account, agentId, 'own');
    if (bot.memberIds) throw new Refused('conflict', 'A group chat can’t be the main Bot.');
    return { settings: changeSettings(account, { mainAgentId: bot.id }) };
  },
  ensureOrvoBotDefaultMainAgent(_, context) {
    const account = callerOf(context);
    const defaultId = startingBotIdFor(account.identity, botIds.main);
    const { mainAgentId } = settingsOf(account);
    if (mainAgentId)
      return {
        agentId: mainAgentId,
        outcome: mainAgentId === defaultId ? Outcome.PRESENT : Outcome.HAS_MAIN_AGENT,
      };
    const bot = createBot(account, {
      id: defaultId,
      name: 'Orvo Bot',
      description: 'Helps with whatever comes up.',
      avatarShape: 'clover',
      avatarColor: 'purple',
      runsOn: 'server',
    });
    introduce(account, bot);
    changeSettings(account, { mainAgentId: bot.id });
    return { agentId: bot.id, outcome: Outcome.CREATED };
  },
});
