import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  consentTitle: 'Connect {displayName}?',
  consentDescription: 'You sign in on the service’s own page, in your browser.',
  consentActs: 'The Bot acts as you',
  consentActsDetail: 'It can see and change whatever you can there.',
  consentPassword: 'Your password stays with the service',
  consentPasswordDetail: 'Neither the Bot nor its owner gets it.',
  consentEnds: 'You can disconnect at any time',
  consentEndsDetail: 'Disconnect it where you connected it, or in the marketplace.',
  continue: 'Continue',

  privacyTitle: 'Turn on privacy mode to connect {serverName}?',
  privacyDescription:
    'What your Bots read in {serverName} must not be used to train models. With privacy mode on, nothing you do here is.',
  turnOn: 'Turn on and connect',
  turningOn: 'Turning on',
  failed: 'Couldn’t turn on privacy mode. Try again.',
  unread: 'Couldn’t check whether privacy mode is on.',
  teamTitle: 'Your team decides about {serverName}',
  teamDescription:
    'It needs privacy mode, which your team has turned off. An admin can turn it on in the team’s privacy settings.',
});
