import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  rated: 'Rated {score} out of 5',
  ratedBy: 'Rated {score} out of 5, {count, plural, one {# review} other {# reviews}}',
  previousPhoto: 'Previous photo',
  nextPhoto: 'Next photo',
});
