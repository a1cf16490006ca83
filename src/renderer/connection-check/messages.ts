import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  checking: 'Checking your connection',
  checkingDetail: 'This takes up to half a minute.',
  checkingButton: 'Checking',
  checkAgain: 'Check again',
  unfinished: 'The check didn’t finish',
  unfinishedDetail: 'Something went wrong in the app itself. Try again.',

  connected: 'You’re connected',
  connectedDetail: 'Everything answered within a second.',
  connectedSlowly: 'Everything answered, but some of it was slow.',
  connectedAsleep:
    'Your Bots’ computer is asleep and wakes when it’s needed. Its connections can be checked then.',

  backendFailed: 'Orvo Bot’s service can’t be reached',
  gatewayFailed: 'Your Bots’ computer can’t be reached',
  streamFailed: 'Your network holds back live connections',
  streamFailedDetail:
    'Chats load, but answers won’t come in. A proxy or firewall is the usual reason: ask whoever runs your network to let event streams through.',
  screenFailed: 'Your Bots’ computer can’t be watched',
  screenFailedDetail:
    'Everything else works. A proxy or firewall is the usual reason: ask whoever runs your network to let WebSocket through.',

  adviseOnline: 'Check that this computer is online, and that its network lets you open other websites.',
  adviseProxy: 'Your proxy doesn’t let it through. Ask whoever runs your network.',
  adviseCertificate:
    'The connection isn’t secure, so nothing was sent. Check this computer’s clock, and ask whoever runs your network.',
  adviseForeign:
    'Something on your network answers in its place. If a public network wants you to sign in, open any web page and do that first.',
  adviseRegion: 'Orvo Bot isn’t offered where you are now.',
  adviseLater: 'Your network seems fine, so this may clear up on its own. Try again in a few minutes.',

  backend: 'Orvo Bot’s service',
  gateway: 'Your Bots’ computer',
  eventStream: 'Live connection',
  remoteDesktop: 'The computer’s screen',

  answers: 'Answers',
  staysOpen: 'Opens and stays open',
  canBeWatched: 'Can be watched',
  certificateFrom: 'Certificate from {issuer}',
  foreignCertificate: 'Certificate from {issuer}, not from ours',
  waiting: 'Waiting for an answer',
  next: 'Next',
  afterThat: 'After that',
  notTried: 'Not tried',

  dns: 'Its name can’t be found',
  refused: 'Refuses the connection',
  reset: 'The connection was cut off',
  timedOut: 'Doesn’t answer',
  noRoute: 'Can’t be reached from here',
  offline: 'This computer is offline',
  networkChanged: 'The network changed during the check',
  proxy: 'Your proxy doesn’t let it through',
  certificate: 'Its certificate can’t be trusted',
  tls: 'Couldn’t make a secure connection',
  region: 'Not offered where you are',
  foreign: 'Something else answers in its place',
  serverError: 'Answers with an error',
  unreadable: 'The connection failed',
  noAddress: 'The service didn’t say where it is',
  asleep: 'Asleep',
  stalled: 'Opened, then fell silent',
  silent: 'Opened, but nothing came',
  upgradeFailed: 'WebSocket upgrade failed',
});
