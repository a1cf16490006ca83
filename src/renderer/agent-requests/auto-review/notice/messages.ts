import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  allowed: 'Allowed by a rule',
  granted: 'Rule added',
  changed: 'Rule changed',
  showMore: 'Show more',
  showLess: 'Show less',
  rules: 'Rules that applied',
  user: 'Your rule',
  team: 'Your team’s rule',
  allowedByUser: 'Allowed by <0>your rules</0>',
  allowedByTeam: 'Allowed by <0>your team’s rules</0>',
  askedByUser: '<0>Your rules</0> say to ask first',
  askedByTeam: '<0>Your team’s rules</0> say to ask first',
});
