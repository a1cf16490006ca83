import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  official: { text: 'Official', context: 'a connector that the service itself vouches for' },
  connected: { text: 'Connected', context: 'status of a connector' },
  disconnected: { text: 'Not connected', context: 'status of a connector' },
  error: { text: 'Error', context: 'status of a connector' },
  initializing: { text: 'Starting', context: 'status of a connector' },
  needsGrant: { text: 'Needs your permission', context: 'status of a connector' },
  disabledByTeamAdminPolicy: { text: 'Turned off by your admin', context: 'status of a connector' },
  authorize: { text: 'Sign in', context: 'status of a connector that waits for it' },
  connect: { text: 'Connect', context: 'status of a connector that waits for it' },
});
