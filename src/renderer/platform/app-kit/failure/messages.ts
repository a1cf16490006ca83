import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  appFailed: 'This view stopped working',
  appFailedDetail: 'Your chats are safe.',
  pieceFailed: 'Couldn’t show this',
  tryAgain: 'Try again',
  copyError: 'Copy error',
  copied: 'Copied',
  restart: { text: 'Restart', context: 'the app' },
  restartExplained: 'If it keeps happening, restart the app.',
});
