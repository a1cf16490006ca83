import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  hiddenBots: 'Hidden Bots',
  moreUnread: '{count} unread',
  moreUnreadAbove: '{count} unread above',
  moreUnreadBelow: '{count} unread below',
  emptySection: 'Drag Bots here',
  sectionName: 'Section name',
  listFailed: 'Your list isn’t up to date',
  listFailedDetail: 'Some Bots may be missing until the app gets through again.',
  sectionsNotSaved: 'Couldn’t save your sections',
  sectionsNotSavedDetail: 'Your last change was taken back.',
});
