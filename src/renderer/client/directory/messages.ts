import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  filesFailed: 'Couldn’t load the files',
});
