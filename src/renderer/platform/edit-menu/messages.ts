import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  edit: 'Edit',
  cut: 'Cut',
  copy: 'Copy',
  paste: 'Paste',
  selectAll: 'Select all',
});
