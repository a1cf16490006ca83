import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  pagesFailed: 'Couldn’t load these pages',
  docsFailed: 'Couldn’t load these documents',
});
