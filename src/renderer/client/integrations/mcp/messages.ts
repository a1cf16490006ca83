import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  authenticationRequired: 'Sign in to use it.',
  signInPending: 'You’re signing in.',
  runsOnBotComputer: 'It runs on your Bot’s computer.',
  disabledByTeamAdmin: 'Your team’s admin has turned it off.',
  notReportedByBackend: 'The service didn’t report its status.',
  notReportedByBotComputer: 'Your Bot’s computer didn’t report its status.',
  waitingForApproval: 'It’s waiting for your admin’s approval.',
  couldNotLoad: 'Couldn’t reach it.',
  couldNotLoadBecause: 'Couldn’t reach it: {detail}',

  addressNotFound: 'There is no server at its address.',
  connectionRefused: 'Nothing answers at its address.',
  certificateRefused: 'Its certificate isn’t trusted.',

  spawn_enoent: 'Its command isn’t installed on your Bot’s computer.',
  spawn_permissions: 'Your Bot’s computer isn’t allowed to run its command.',
  handshake_closed: 'It stopped while it was starting.',
  handshake_timeout: 'It took too long to start.',
  stdout_noise: 'It printed other text before it was ready.',
  mcp_remote_upstream: 'The server that it passes messages to didn’t answer.',

  adminBlocked: 'Your admin doesn’t allow {serverName}.',
  grantRequired: 'Ask a Bot to use {serverName}, and allow it in the chat.',
  stdioUnsupported: '{serverName} runs as a command and needs no sign-in.',
  invalidAuthUrl: '{serverName} gave a sign-in page that can’t be trusted, so it wasn’t opened.',
  setupRequired: 'Finish setting up {serverName}, then sign in.',
  noAuthLink: '{serverName} offered no page to sign in.',
  noAuthLinkBecause: '{serverName} offered no page to sign in: {detail}',
  unreachable: 'Couldn’t reach {serverName}. Try again in a moment.',
  unreachableBecause: 'Couldn’t reach {serverName}: {detail}',
  notConfigured: '{serverName} is no longer among your connectors.',

  signInWaiting: 'Finish signing in in your browser.',
  signInStillWaiting: 'The page is still waiting for you to sign in.',
  signInTimedOut: 'You didn’t finish signing in. Nothing was connected.',
  signInInterrupted: 'The sign-in was interrupted. Nothing was connected.',
  signInOpenFailed: 'Couldn’t open your browser. Nothing was connected.',
  signInFailed: 'Couldn’t sign in. Nothing was connected.',
  signInBlocked: 'Your organization blocks this connection.',

  isConnected: '{name} is connected',
  notConnectedYet: '{name} isn’t connected yet. It’s waiting for you in your browser.',
  couldNotConnect: 'Couldn’t connect {name}',

  account_required: 'Sign in before you change connectors.',
  team_required: 'Your team requires this plugin, so it can’t be removed.',
  team_policy_unavailable: 'Couldn’t check what your team allows. Try again in a moment.',
  settings_changed: 'These settings were changed elsewhere. Look at them again before you save.',
  unknownPlugin: 'The plugin {pluginId} is no longer in the marketplace.',
  missingFields:
    '{count, plural, one {{pluginName} needs one more value: {labels}} other {{pluginName} needs more values: {labels}}}',
  missingSomeFields: 'Some values are missing. Fill them in, then try again.',
});
