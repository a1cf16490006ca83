import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  starting: 'Starting',
  storageFailed: 'Couldn’t open the app’s data on this computer',
  storageFailedDetail: 'Nothing was changed. Your chats are safe.',
  tryAgain: 'Try again',
  networkDebugger: 'Network Debugger',
  firstRunFailed: 'Couldn’t open your account',
  firstRunFailedDetail: 'You’re still signed in, and your chats are safe.',
  offline: 'You’re offline.',
  offlineHint: 'The app will catch up once you’re back online.',

  boxAsleep: 'Your Bots’ computer is asleep',
  boxAsleepDetail: 'The Bots that live on it show up once it wakes.',
  wakeUp: 'Wake it',
  paused: 'The app is paused',
  pausedDetail: 'Your chats are safe. It continues automatically when the pause is over.',
  accessDenied: 'This account has no access to Orvo Bot',
  accessDeniedDetail: 'Ask your team’s admin, or sign in with another account.',
  boxBlocked: 'Your Bots’ computer is blocked',
  boxBlockedDetail: 'Nothing can be sent to it until the block is lifted.',

  privacyBlocked: 'A privacy setting blocks Orvo Bot',
  privacyBlockedDetail:
    'Bots have to store your chats and files. {count, plural, =0 {Your team doesn’t} one {{teams} doesn’t} other {{teams} don’t}} allow that. An admin can change it.',
  openPrivacySettings: 'Open privacy settings',
  openSettingsOfTeam: 'Settings of {team}',
  botsFailed: 'Couldn’t load your Bots',
  botsFailedDetail: 'Your chats are safe, and so is what you wrote. The app keeps trying.',
});
