import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  previewOf: 'Preview of {name}',
  draft: 'Draft: {text}',
  outOfReach: 'Its computer can’t be reached right now.',
  members: '{count, plural, one {# member} other {# members}}',
});
