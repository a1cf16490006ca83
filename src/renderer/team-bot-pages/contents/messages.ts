import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  plugins: '{count, plural, one {# plugin} other {# plugins}}',
  skills: '{count, plural, one {# skill} other {# skills}}',
  files: '{count, plural, one {# file} other {# files}}',
  secrets: '{count, plural, one {# secret} other {# secrets}}',
});
