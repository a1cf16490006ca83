import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  hint: 'Drag to select an area, or click for the whole window',
});
