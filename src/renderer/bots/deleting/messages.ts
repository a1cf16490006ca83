import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  deleteOne: 'Delete “{0}”',
  deleteGroups: '{0, plural, one {Delete # group} other {Delete # groups}}',
  deleteBots: '{0, plural, one {Delete # Bot} other {Delete # Bots}}',
  botGoes:
    'Its conversation and everything it remembers are deleted too, and it leaves its group chats. This can’t be undone.',
  sharedBotGoes:
    'Everyone it is shared with loses it too, along with their conversations and everything it remembers. This can’t be undone.',
  groupGoes: 'The group’s conversation is deleted too. The Bots in it stay. This can’t be undone.',
  groupsGo:
    '{names} will be deleted, along with their conversations. The Bots in them stay. This can’t be undone.',
  botsGo:
    '{names} will be deleted, along with their conversations and everything they remember. This can’t be undone.',
  sharedBotsGo:
    '{names} will be deleted, along with their conversations and everything they remember. Others lose the shared ones too. This can’t be undone.',
  leavesMessagingGroup:
    'A group chat’s Bot leaves its iMessage group first. If it can’t and you can fix that, it isn’t deleted. Otherwise it’s deleted, but its number stays in the chat without replying, and a member can text STOP to remove it once the group has four people.',
  leavesTeams: 'This also removes it from Microsoft Teams',
  severalLeaveTeams: 'This also removes the connected Bots from Microsoft Teams',
  others: '{count, plural, one {# other} other {# others}}',
  delete: 'Delete',
  cancel: 'Cancel',
  ok: 'OK',
  notDeleted: 'Couldn’t delete {names}',
  refused: 'It was refused. A main Bot has to be replaced first, and a teammate’s Bot is theirs to delete.',
  failed: 'Something went wrong. Try again.',
});
