import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  botGone: '{name} isn’t among your Bots any more',
  groupGone: 'You’re no longer in “{name}”',
  unnamedBotGone: 'A Bot isn’t among yours any more',
  notSent: 'What you wrote to it wasn’t sent.',
});
