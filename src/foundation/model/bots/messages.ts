import { defineMessages } from '../../messages/defineMessages.ts';

export const text = defineMessages({
  unnamedBot: { text: 'New Bot', context: 'The name of a Bot that has none' },
});
