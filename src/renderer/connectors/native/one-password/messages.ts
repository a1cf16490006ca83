import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  account: { text: 'Account', context: 'heading above the 1Password account' },
  connect: 'Connect',
  connecting: 'Connecting…',
  reconnect: 'Reconnect',
  retry: 'Retry',
  sync: { text: 'Sync', context: 'button that reads the logins at 1Password again' },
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
  unread: 'Couldn’t load your 1Password items',
  synced: 'Synced {ago}',
  syncFailed: 'The last sync didn’t work',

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
  runsOut: 'Access to 1Password needs to be renewed.',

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
});
