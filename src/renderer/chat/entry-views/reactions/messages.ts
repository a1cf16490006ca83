import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  reactions: 'Reactions',
  reactedWith: '{names} reacted with {emoji}',
  you: 'You',
  owner: 'Owner',
  someone: 'Someone',
  pick: 'Choose a reaction',
  more: 'More emoji',
});
