import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  bots: { text: 'Bots', context: 'heading of the list' },
  pinned: { text: 'Pinned', context: 'heading of the pinned Bots' },
  otherBots: 'Other Bots',
  hiddenBots: 'Hidden Bots',
  empty: 'Drag Bots here',

  name: 'Section name',
  new: 'New section',
  create: 'Create section',
  moveTo: 'Move to section',
  moveToNew:
    '{batchCount, plural, =0 {Move to new section} one {Move to new section} other {Move # Bots to new section}}',

  remove: 'Remove section',
  removeTitle: 'Remove “{name}”?',
  removeDetail: 'Its Bots move to {AGENTS_SECTION_NAME}. No Bots are deleted.',

  notSaved: 'Couldn’t save your sections',
  notSavedDetail: 'Your last change was undone.',
});
