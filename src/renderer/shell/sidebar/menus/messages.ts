import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  actionsFor: 'Actions for {name}',
  openInWindow: 'Open in new window',
  markRead: 'Mark as Read',
  markUnread: 'Mark as Unread',
  rename: 'Rename',
  select: 'Select',
  deselect: 'Deselect',
  moveUp: 'Move up',
  moveDown: 'Move down',
  createSection: 'Create section',
  moveToNewSection:
    '{batchCount, plural, =0 {Move to new section} one {Move to new section} other {Move # Bots to new section}}',
  makeMain: 'Make main Bot',
  mainNeedsServer: 'Only a Bot that runs without your computer can be your main Bot.',
  replace: 'Replace with different Bot',
  copyLink: 'Copy link',
  copyConversationId: 'Copy conversation ID',
  fullConversation: 'Full conversation',
  asyncTasks: 'Async tasks',
  harness: 'Orvo Bot Harness',
  hide: '{batchCount, plural, =0 {Hide from sidebar} one {Hide from sidebar} other {Hide # Bots from sidebar}}',
  show: 'Show in sidebar',
  remove: 'Remove from sidebar',
  delete: '{batchCount, plural, =0 {Delete} one {Delete} other {Delete # Bots}}',
});
