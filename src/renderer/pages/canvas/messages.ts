import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  // What stands in place of a page
  failed: 'Couldn’t open “{title}”',
  failedUntitled: 'Couldn’t open this page',
  failedNote: 'Nothing in it was changed.',
  retry: 'Retry',

  // Above the page
  outdated: 'This page was changed. Reloading discards what you typed here.',
  reload: 'Reload',

  // Finding
  findInPage: 'Find in page',

  // Buttons that call a connector
  calling: 'Waiting for {connectorName}…',
  dismiss: 'Dismiss',
  callFailed: 'The call failed',
  callNotRecorded:
    'The call on {connectorName} went through, but this page couldn’t record it. Running it again would repeat the call.',
  callUnconfirmed:
    'No answer from {connectorName}. The call may have gone through, so check there before running it again.',
  notConnected: '{connectorName} isn’t connected',
  callRefused: 'This page can’t make that call',
  routineStarted: 'The routine is running',
  routineFailed: 'Couldn’t start the routine',
});
