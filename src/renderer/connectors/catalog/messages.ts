import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  onepassword: '1Password',
  onepasswordDescription: 'Let your Bots use the logins that you choose',
  onepasswordBrokered: 'Let your Bots use logins without seeing them',
  email: { text: 'Email inbox', context: 'a connector: the Bot’s own address' },
  emailDescription: 'An address where your Bot gets mail',
  security: { text: 'Security', context: 'category of connectors' },
  communication: { text: 'Communication', context: 'category of connectors' },
  sourceControl: 'Read and change the code in your repositories',
  developerTools: { text: 'Developer tools', context: 'category of connectors' },
  openPlugins: 'Marketplace',
  appsConnected: '{count, plural, one {# app connected} other {# apps connected}}',
});
