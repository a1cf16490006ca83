import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  working: '{count, plural, one {{names} is working} other {{names} are working}}',
  typing: '{count, plural, one {{names} is writing} other {{names} are writing}}',
  reading: '{count, plural, one {{names} is reading} other {{names} are reading}}',
  namesAndMore: '{first} and {count, plural, one {# other} other {# others}}',
  statusAndReading: '{status} · {reading}',
  ongoing: '{status}…',
});
