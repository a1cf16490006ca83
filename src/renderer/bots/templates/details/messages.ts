import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  back: 'Back',
  updated: 'Updated {date}',
  context: 'Context',
  routines: 'Routines',
  integrations: 'Integrations',
  settings: 'Template settings',
  instructions: 'Instructions',
  memories: 'Memories',
  memory: 'Memory',
  skills: 'Skills',
  memoryCount: '{count, plural, one {# memory} other {# memories}}',
  skillCount: '{count, plural, one {# skill} other {# skills}}',
  description: 'Description',
  trigger: 'When it runs',
  content: 'Content',
  contentFailed: 'Couldn’t load this template’s contents.',
  loading: 'Loading this template’s contents',
  visibilityFailed: 'Couldn’t change who can open the link. Try again.',
  deleteHint: 'Deleting it turns its link off for everyone.',
  unknownTrigger: 'A trigger that this app can’t describe',
});
