import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  plainText: { text: 'text', context: 'in place of a language, above a block of code' },
  copyCode: 'Copy code',
  copied: 'Copied',
});
