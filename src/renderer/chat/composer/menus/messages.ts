import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  mentions: 'Mention suggestions',
  noMentions: 'Nothing by that name',
  skills: 'Skill suggestions',
  noSkills: 'No skill by that name',
  emoji: 'Emoji suggestions',
  noEmoji: 'No emoji by that name',

  everyone: { text: 'Everyone', context: 'in a list of whom to mention' },
  memberCount: '{0} Bots',
  bot: { text: 'Bot', context: 'kind of a suggestion' },
  group: { text: 'Group', context: 'kind of a suggestion' },
  inThisChat: 'In this chat',
  automation: { text: 'Routine', context: 'kind of a suggestion' },
  tool: { text: 'Tool', context: 'kind of a suggestion' },
  skill: { text: 'Skill', context: 'kind of a suggestion' },
  action: { text: 'Action', context: 'kind of a suggestion' },

  connected: 'connected',
  needsAuth: 'needs auth',
  needsGrant: 'needs your approval',
  error: 'error',
  initializing: 'connecting',
  disconnected: 'disconnected',
  disabled: 'disabled',
});
