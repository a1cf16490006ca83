import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  attachments: 'Attachments',
  open: 'Open',
  openNamed: 'Open {name}',
  download: 'Download',
  couldNotLoad: 'Couldn’t load',
  notAvailable: 'Preview not available',
  tryAgain: 'Try again',
});
