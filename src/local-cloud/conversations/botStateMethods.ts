import { Code, ConnectError } from '@connectrpc/connect';
import { AgentStateMethods } from '../../proto/duzaziru/v1/agent_state_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { Bot } from '../world/bot.ts';
import { PRESENCE_TTL_MS } from '../world/bots.ts';
import { clientStateOf, liveStateOf } from './botState.ts';

const LEASE_MS = 60_000n;

export const botStateMethods = backendMethods('OrvoBotService', AgentStateMethods, {
  listOrvoBotAgentStatuses({ agentIds }, context) {
    const { bots } = callerOf(context);
    const named = bots.all().filter((bot) => agentIds.includes(bot.id));
    return {
      statuses: named.map((bot) => ({
        agentId: bot.id,
        live: liveStateOf(bot),
        client: clientStateOf(bot),
        isRunning: bot.isRunning,
      })),
    };
  },
  setOrvoBotAgentClientState({ agentId, ...wanted }, context) {
    const { bots } = callerOf(context);
    const bot = bots.find(agentId);
    if (!bot) throw new ConnectError(`There is no Bot ${agentId}.`, Code.NotFound);
    if (wanted.markRead) bots.markRead(agentId);
    if (wanted.markUnread) bots.markUnread(agentId);
    const fields: Partial<Bot> = {
      ...(wanted.notifyOnUpdatesEnabled !== undefined && {
        notifiesOnUpdates: wanted.notifyOnUpdatesEnabled,
      }),
      ...(wanted.hiddenFromSidebar !== undefined && { isHidden: wanted.hiddenFromSidebar }),
    };
    if (Object.keys(fields).length > 0) bots.change(agentId, fields);
    return { state: clientStateOf(bot) };
  },
  reportOrvoBotClientPresence({ agentId, viewing, taskId, installId = '' }, context) {
    // A user who looks at a thread hasn't seen the main chat.
    callerOf(context).bots.noteViewed(agentId, viewing && !taskId, installId);
    return { presenceTtlMs: BigInt(PRESENCE_TTL_MS) };
  },
  reportOrvoBotDesktopActivity: () => ({ leaseMs: LEASE_MS }),
  reportOrvoBotNotificationPermission: () => ({}),
});
