import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Turn on privacy mode to connect {serverName}?',
  description:
    'What your Bots read in {serverName} must not train models. With privacy mode, nothing that you do here does.',
  turnOn: 'Turn on and connect',
  turningOn: 'Turning on',
  failed: 'Couldn’t turn on privacy mode. Try again.',
  unread: 'Couldn’t check whether privacy mode is on.',
  teamTitle: 'Your team decides about {serverName}',
  teamDescription:
    'It needs privacy mode, which your team has turned off. An admin can turn it on in the team’s privacy settings.',
});
