import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  mount: 'Mount on Desktop',
  unmount: 'Unmount from Desktop',
});
