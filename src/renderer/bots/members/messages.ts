import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  members: 'Members',
  remove: 'Remove',
  removeNamed: 'Remove {memberName}',
  leave: 'Leave',
  leaveTitle: 'Leave this group chat?',
  leaveDetail: 'You can come back only if a member adds you.',
  addMember: 'Add Member',
  searchBots: 'Search Bots',
  addPeople: 'Add people',
  searchPeople: 'Search people',
  noBots: 'There are no Bots left in this group chat',
  checkConnection: 'Check your connection and try again',
  peopleCount: '{count, plural, one {# person} other {# people}}',
  count: '{count, plural, other {#}}',
  add: 'Add',
  added: 'Added',
  removeFromSidebar: 'Remove from sidebar',
  required: "Required by your admin. You can't turn this off.",
});
