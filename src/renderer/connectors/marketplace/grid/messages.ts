import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  needsSetup: { text: 'Needs setup', context: 'status of a plugin that lacks values' },
  turnedOff: { text: 'Turned off', context: 'status of a connector that the user has turned off' },
  turnedOffByAdmin: 'Turned off by your admin',
  notAvailableYet: 'Not available yet',
  team: { text: 'Team', context: 'mark of a plugin that comes from the user’s team' },
  connected: { text: 'Connected', context: 'status of a connector' },
  added: { text: 'Added', context: 'status of a plugin' },
  addedByTeam: 'Added by your team',
});
