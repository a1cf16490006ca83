import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  done: { text: 'Done', context: 'the checkbox of an item in a task list' },
  image: 'Image',
});
