import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  copyCode: 'Copy code',
  copied: 'Copied',
});
