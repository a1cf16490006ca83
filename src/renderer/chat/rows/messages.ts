import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  today: 'Today {time}',
  yesterday: 'Yesterday {time}',
  dayAndTime: '{0} {time}',

  you: 'You',
  owner: 'Owner',
  bot: 'Bot',
  someone: 'Someone',

  messageFrom: 'Message from {0}',
  messaged: 'Messaged {0}',
  messagedAgents: '{peerCount, plural, one {Messaged # agent} other {Messaged # agents}}',
  messagedBots: '{peerCount, plural, one {Messaged # Bot} other {Messaged # Bots}}',
  threadWithAgents:
    '{messageCount, plural, one {# message} other {# messages}} with {peerCount, plural, one {# agent} other {# agents}}',
  threadWithBots:
    '{messageCount, plural, one {# message} other {# messages}} with {peerCount, plural, one {# Bot} other {# Bots}}',
});
