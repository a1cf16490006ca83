import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  jsonTree: 'Contents of {name}',
  listSize: '[ {count, plural, other {#}} ]',
  objectSize: "'{' {count, plural, other {#}} '}'",
  more: '{count, plural, other {# more}}',
});
