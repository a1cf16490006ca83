import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  cancel: 'Cancel',

  adminBlocked: 'Your admin hasn’t allowed {name}. Ask them to turn it on.',
  accountUnavailable: '{name} isn’t available for your account yet.',
  needsBot: 'Open a Bot first: {name} brings skills, and they need one.',
  isInstalled: '{name} is added',
  setupSaved: '{name} is up to date',
  removeTitle: 'Remove {name}?',
  removeOwnServer:
    'How to reach it is stored nowhere else. To use it again, you would have to set it up anew.',
  remove: 'Remove',
  isRemoved: '{name} is removed',
  isStillThere: 'Couldn’t remove {name}. It’s still there.',
  alreadyConnected: '{name} is connected',
  signInStarted: 'Finish signing in to {name} in your browser',
  confirmFailed: 'Couldn’t check whether privacy mode is on. Try again.',
  disconnected: '{name} is disconnected',
  accountRemoved: '{account} is removed',
  failed: 'That didn’t work. Try again.',
  addFailed: 'Couldn’t add {name}: {detail}',
  serversFailed: '{names} didn’t start',
  serversAdded: '{count, plural, one {{name} is added} other {{name} is added, with # connectors}}',
  nothingNew: 'You have all of {name} already',
  unpublishOwnForGood: 'You and your teammates lose it for good.',
  unpublishOther: 'Your teammates lose it. Whoever made it keeps a copy.',
  unpublishOtherForGood: 'Your whole team loses it for good.',
  unpublished: '{name} is unpublished',
  published: { text: 'Published', context: 'a skill, to a team' },
  synced: { text: 'Up to date', context: 'a published skill' },
  noTeams: 'You’re in no team that you can publish to.',
});
