import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  botServersFailed: 'Couldn’t load the Bot’s connectors',
  toolsFailed: 'Couldn’t load its tools',
  noTools: 'It offers no tools',
  loading: 'Loading your connectors',
  listFailed: 'Couldn’t load your connectors',
  connectNamed: 'Connect {name}',
  openMarketplace:
    '{count, plural, =0 {Marketplace} one {Marketplace, # app connected} other {Marketplace, # apps connected}}',
  couldNotConnect: 'Couldn’t connect {name}',
  disconnectTitle: 'Disconnect your {name} account?',
  disconnectDetail: '{botName} can then no longer act as you there.',
  disconnect: 'Disconnect',
  disconnectFailed: 'Couldn’t remove it. Try again.',
  blocked: 'Not allowed here',
  blockedUseOther: 'Not allowed here. Use {other} instead.',
  waitsForApproval: 'Waiting for approval',
  choiceNotConnected: '{name} isn’t connected',
  setupBot: { text: 'Plugin helper', context: 'name of a Bot' },
  setupBotDescription: 'Helps you set up and sign in to your plugins',
  setupBotRequest: 'Which of my plugins still need something from me? Help me finish setting them up.',
});
