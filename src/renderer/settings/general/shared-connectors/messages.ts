import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  section: { text: 'Connectors', context: 'section of the settings' },
  none: { text: 'None', context: 'no connectors' },
  some: '{count, plural, one {# connector} other {# connectors}}',
  unread: 'Couldn’t load which connectors are shared',
  notSaved: "Couldn't save. Try again.",
});
