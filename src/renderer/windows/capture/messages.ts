import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  hint: 'Drag across a part, or click for the whole window',
});
