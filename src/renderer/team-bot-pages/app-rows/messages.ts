import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  heading: 'Where people find it',
  teams: 'Microsoft Teams',

  tip: 'Never done this? <0>How Bots join other apps</0>',

  none: 'Not connected',
  loading: 'Checking',
  unavailable: 'Not available',
  not_published: 'Publish {agentName} first',
  not_enabled: 'Not enabled for your team',
  connecting: 'Connecting',
  installing: 'Installing',
  pending: 'Waiting for your admin',
  request_unsent: 'Request not sent yet',
  declined: 'Your admin said no',
  ready_to_add: 'Ready to add',
  connected: { text: 'Connected', context: 'status of a Bot’s app' },
  connectedIn: 'In {place}',
  needs_update: 'Needs an update',
  updating: 'Updating',
  removing: 'Removing',
  removed: 'Was removed there',
  reconnect: 'Reconnect to continue',
  held: 'Blocked by your organization',
  failed: 'Couldn’t be added',
  trouble: 'Something went wrong',

  unpublish: 'Unpublish',
  unpublishing: 'Unpublishing…',
  unpublishTitle: 'Unpublish {agentName}?',
  unpublishDescription: 'Your team can no longer find or use it. You keep it, and can publish it again.',
  unpublishFailed: 'Couldn’t unpublish {agentName}',
});
