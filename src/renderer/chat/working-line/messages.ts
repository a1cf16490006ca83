import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  working: '{count, plural, one {{names} is working} other {{names} are working}}',
  typing: '{count, plural, one {{names} is writing} other {{names} are writing}}',
  retrying: '{count, plural, one {{names} is trying again} other {{names} are trying again}}',
  reading: '{count, plural, one {{names} is reading} other {{names} are reading}}',
  namesAndMore: '{first} and {count, plural, one {# other} other {# others}}',
  statusAndReading: '{status} · {reading}',
  ongoing: '{status}…',
});
