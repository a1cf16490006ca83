import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  details: 'Details',
  account: { text: 'Account', context: 'heading above the 1Password account' },
  connect: 'Connect',
  connecting: 'Connecting…',
  reconnect: 'Reconnect',
  retry: 'Retry',
  cancel: 'Cancel',
  sync: { text: 'Sync', context: 'button that reads the logins at 1Password again' },
  setUp: 'Set up',
  connected: { text: 'Connected', context: 'status of a connector' },
  wantsOnePassword: 'To sign in for you, without seeing your passwords',

  // Logging in at 1Password
  notConnected: 'Not connected yet',
  notConnectedHint: 'You sign in at 1Password. Bots then ask for each login that they need.',
  needsReconnect: '1Password wants you to sign in again',
  finishThere: 'Finish at 1Password. It continues here automatically.',
  cancelled: 'The page was closed. Nothing was connected.',
  denied: '1Password wasn’t allowed to share logins. Nothing was connected.',
  timeout: 'You didn’t finish logging in. Nothing was connected.',
  'oauth-error': '1Password didn’t finish the connection. Try again.',
  unavailable: 'Couldn’t reach 1Password. Try again.',
  unread: 'Couldn’t read what you have at 1Password',
  synced: 'Synced {ago}',
  syncFailed: 'The last sync didn’t work',
  actionFailed: 'That didn’t work. Try again.',

  // What is shared
  shared: { text: 'Shared logins', context: 'heading above the logins that Bots may ask for' },
  itemsIn: 'Items shared in {0}',
  loadingItems: 'Loading vault items…',
  nothingShared: 'Nothing is shared yet. Add Login items to the “{vaultName}” vault in 1Password, then sync.',
  useServiceAccount: 'Use the service account integration',
  useOfficial: 'Use the official integration',

  // A service account
  serviceAccount: 'A service account reads one vault, and nothing else.',
  thisComputer: 'Create it with the 1Password on this computer',
  token: 'Service account token',
  tokenHint: 'Create one in 1Password that can read only this vault',
  connectedNow: 'Connected to 1Password',
  checking: 'Checking…',
  renew: { text: 'Renew', context: 'button that gets a new token' },
  runsOut: 'The access to 1Password runs out. Renew it.',

  // Moving out of a former vault
  previousVault: 'Logins are still in “{vaultName}”',
  previousVaultHint:
    '{count, plural, one {Bots can no longer use # login there.} other {Bots can no longer use # logins there.}}',
  moveAll: { text: 'Move', context: 'button that moves all logins into another vault' },
  moveAgain: 'Try again',
  moving: 'Moving {done} of {total}',
  movedSome:
    '{moved, plural, =0 {None was moved} one {# was moved} other {# were moved}} to “{vaultName}”. Left behind: {names}',
  moveByHand: 'Move them in 1Password, then sync.',

  // The inbox
  emailAddress: 'Email address',
  copyAddress: 'Copy email address',
  chooseAnother: 'Choose another',
  turnOn: 'Turn on',
  save: 'Save',
  heldInbox: 'Orvo Bot can’t send or receive mail with it until you turn it on',
  usedInbox: 'Bots send and get mail here',
  nameField: { text: 'Name', context: 'the part of an email address before the at sign' },
  sameAddress: 'That is the address that you have.',
  badName: 'Use 3 to 64 letters, digits, dots, dashes or underscores. Begin with a letter or digit.',
  inboxUnread: 'Couldn’t read the inbox',
  wantsInbox: 'To get mail at an address of its own',
  chooseAddress: 'Choose an address',
});
