import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Connect more with this sign-in',
  connect: '{count, plural, one {Connect # app} other {Connect # apps}}',
  connecting: 'Connecting',
  tapped: 'The one you started from',
  outcome: 'What you have connected',
  dismiss: 'Dismiss',
  connectedNamed: 'Connected: {names}',

  connected: { text: 'Connected', context: 'how an app came out of a sign-in' },
  connected_partly: { text: 'Partly connected', context: 'how an app came out of a sign-in' },
  already_connected: { text: 'Already connected', context: 'how an app came out of a sign-in' },
  not_granted: 'You didn’t allow it',
  admin_blocked: 'Turned off by your admin',
  connect_on_its_own: 'Connect it by itself',
  not_connected: { text: 'Not connected', context: 'how an app came out of a sign-in' },
  failed: { text: 'Failed', context: 'how an app came out of a sign-in' },
  checking: { text: 'Checking', context: 'how an app came out of a sign-in' },
});
