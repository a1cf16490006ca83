import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  recording: 'Screen recording',
  teamBotNote: 'This is a Team Bot',
  teamBotNoteConversation: 'Everyone who uses it has a conversation of their own.',
  teamBotNoteMemory: 'Its skills, files and team memories are the same for all.',
});
