import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  publishApp: 'Publish {name}',
  publish: 'Publish',
  publishing: 'Publishing…',
  notNow: 'Not now',
  retry: 'Retry',
  retrying: 'Retrying…',
  change: 'Change name or access',
  name: 'Name',
  access: 'Who can open it',
  actionFailed: 'That didn’t work. Try again.',

  // Who can open an app
  private: 'Only you can open it.',
  team: 'The team can open it.',
  public: 'Anyone with the link can open it.',
  privateLabel: 'Only you',
  teamLabel: 'Your team',
  publicLabel: 'Anyone with the link',
  database: 'This app gets a Postgres database',

  // The steps of a publish
  reviewing: 'Checking',
  reviewed: 'Checked',
  building: 'Building',
  built: 'Built',
  deploying: 'Going online',
  deployed: 'Online',

  // How a proposal stands
  updating: 'Updating…',
  updatingAt: 'Updating… · {currentLabel}',
  publishingAt: 'Publishing… · {currentLabel}',
  superseded: 'Superseded',
  notPublished: 'Not published',
  notPublishedYet: 'Not published yet',
  unpublished: 'Unpublished',
  updated: 'Updated',
  updateFailed: 'Update failed',
  live: 'Live',
  failed: 'Failed',
  published: 'Published',
  linkStopped: 'Its link stopped working',
  newChanges: 'New changes',
  noNewChanges: 'No new changes',

  // Why the service refuses
  decidedElsewhere: 'This was already decided elsewhere; the card is catching up',
  contentChanged:
    'The folder changed after Mivren proposed it, so this no longer describes what would ship. Ask Mivren to propose again.',
  supersededNote: "A newer version was published, so this older update can't be applied",
  notFound: 'This proposal is no longer available. Ask Mivren to propose again.',
  runGone: "This Mivren agent was deleted, so this can't be published",
  appMissing: 'This app is no longer published under that name. Check the app on {portal}.',

  // What was decided, and where
  viaCard: 'in this chat',
  viaPortal: 'on the web portal',
  viaAuto: 'by your settings',
  dismissedVia: 'Dismissed {via}. Nothing was published.',
  dismissed: 'Nothing was published. Publish anyway reopens this on {portal}',
  publishFailed: 'The publish failed',
  statusUnknown: 'Publish status is not available here yet. Check the app on {portal}',
  publishedVia: 'Published {via}',
  applied: 'Applied without asking: your settings let updates ship on their own',

  // The security review
  reviewFailed: "The security review couldn't finish, so nothing was published",
  reviewBlocked: 'Publishing is blocked until these are fixed:',
  reviewRuns: 'The security review is still running. Try again in a moment.',
  stoppedByUser: 'The review was stopped',
  stoppedByTimeout: 'The review took too long',
  stoppedByPolicy: 'Your team doesn’t allow this app',

  unpublish: 'Unpublish',
  unpublishing: 'Unpublishing…',
  cancel: 'Cancel',
  unpublishTitle: 'Unpublish {name}?',
  unpublishText:
    'The app goes offline for everyone, and its link stops working. You can publish it again later.',

  // The values that an app needs
  secretsFor: 'Keys for {name}',
  secretsForApp: 'Keys for the app',
  secretsIntro: 'The app can’t run without them. Your Bot never sees them.',
  save: 'Save',
  saving: 'Saving',
  allArrived: 'All keys have arrived',
  arrived: 'Arrived',
  secretsFailed: 'Nothing arrived. Try again.',
  secretsRefused: 'They weren’t accepted: {reason}',
  secretsUnclear: 'There was no response. What arrived is marked below.',
  secretsUnread: 'Couldn’t check which keys are already there. You can still send them.',
  secretsNotTold: 'They arrived, but the agent couldn’t be told. Tell it to continue.',
  appOffline: 'The app is offline, so it needs no keys.',
});
