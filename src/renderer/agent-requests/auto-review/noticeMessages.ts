import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  allowed: 'Allowed by a rule',
  granted: 'Rule added',
  changed: 'Rule changed',
  showMore: 'Show more',
  showLess: 'Show less',
  rules: 'Rules that applied',
  user: 'Your rule',
  team: 'Your team’s rule',
  allowedByUser: 'Allowed by <link>your rules</link>',
  allowedByTeam: 'Allowed by <link>your team’s rules</link>',
  askedByUser: '<link>Your rules</link> say to ask first',
  askedByTeam: '<link>Your team’s rules</link> say to ask first',
});
