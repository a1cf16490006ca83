import type { GatewayCommands } from '../gateway/command.ts';
import { botRow } from '../gateway/events.ts';
import { textOf } from '../serving/loopback.ts';

/** Of each of these this box has none. */
const emptyLists = [
  'getAgentAutomations',
  'getAgentTasks',
  'getAsyncTasks',
  'getSubagents',
  'getTrays',
  'listAllAutomations',
  'listBotTemplates',
];

const firstSettings = () => ({
  mcpCustomInstructionsAccountScope: null,
  mcpCustomInstructions: {},
  mcpCustomInstructionsByServerId: {},
  mcpDisabledToolsByServerId: {},
  toolPermissions: { scopes: {} },
  localToolPermissionByMachineId: {},
});

/** What a box answers about itself and its Bots. */
export const hostCommands: GatewayCommands = {
  countAgents: ({ conversation }) => conversation.account.bots.all().length,
  listAgents({ conversation, run }) {
    const { bots } = conversation.account;
    return bots.all().map((bot) => botRow(bot, { activeId: bots.activeId(), run }));
  },
  setAgentUnread({ conversation, args }) {
    const { bots } = conversation.account;
    if (args.isUnread === true) bots.markUnread(textOf(args.id));
    else bots.markRead(textOf(args.id));
  },
  setWindowFocused: () => null,

  getHostStatus: () => ({ capabilities: [] }),
  getHostSettings: ({ conversation }) => conversation.account.keep('host-settings', firstSettings),
  setHostSettings: ({ conversation, args }) =>
    Object.assign(conversation.account.keep('host-settings', firstSettings), args),

  ...Object.fromEntries(emptyLists.map((name) => [name, () => []])),
};
