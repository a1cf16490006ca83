import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  toReview: 'To review',
  failed: 'Couldn’t load the items to review',
  nothingToReview: 'Nothing to review',
  count: '{count, plural, other {#}}',
  proposal: 'Proposed learning',
  fromYou: 'From your chat',
  fromPerson: 'From a chat with {name}',
  fromSomebody: 'From a teammate’s chat',
  recentGroup: '{count, plural, one {# new proposal} other {# new proposals}}',
  earlierGroup: '{count, plural, one {# earlier proposal} other {# earlier proposals}}',
  review: 'Review in chat',
  reject: 'Reject',
  approve: 'Approve',
  rejectAll: 'Reject all',
  approveAll: 'Approve all',
  saveFailed: "Couldn't save. Try again.",
  groupFailed: '{count, plural, one {# decision wasn’t saved} other {# decisions weren’t saved}}',
  overtaken: 'Someone else already decided differently',

  history: 'Reviewed',
  approved: 'Approved',
  rejected: 'Rejected',
  byYou: 'Reviewed by you',
  byPerson: 'Reviewed by {name}',
  justNow: 'Just now',

  remembers:
    '{type, select, fact {Adds a fact} preference {Adds a preference} other {Adds a memory ({type})}}',
  forgets:
    '{type, select, fact {Forgets a fact} preference {Forgets a preference} other {Forgets a memory ({type})}}',
  add: 'Adds the skill “{name}”',
  update: 'Changes the skill “{name}”',
  remove: 'Removes the skill “{name}”',
  otherChange: 'Changes what it knows',

  seedLead: 'Let’s go through what you want to keep:',
  seedItem: '{label} (review item {id})',
  seedNudge: 'Tell me where this came from, and whether it applies to the whole team.',
});
