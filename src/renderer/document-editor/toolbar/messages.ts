import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  toolbar: 'Format the selection',
  bold: 'Bold',
  italic: 'Italic',
  strike: 'Strikethrough',
  code: { text: 'Code', context: 'format' },
  link: 'Link',
  linkPlaceholder: 'Paste or type a link…',
  linkUrl: 'Link URL',
  applyLink: 'Apply link',
  linkRefused: 'Documents can’t link to this address',
});
