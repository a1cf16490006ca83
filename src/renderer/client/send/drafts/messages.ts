import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  botGone: '{name} is no longer among your Bots',
  groupGone: 'You’re no longer in “{name}”',
  unnamedBotGone: 'A Bot is no longer among yours',
  notSent: 'What you wrote to it wasn’t sent.',
});
