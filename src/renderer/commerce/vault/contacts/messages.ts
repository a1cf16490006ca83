import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  newContact: 'New contact info',
  label: { text: 'Label', context: "of a saved address or a person's contact data" },
  labelExample: 'e.g. Home',
  name: { text: 'Name', context: 'of a person' },
  email: 'Email',
  anotherEmail: 'Add another email',
  removeEmail: 'Remove this email',
  phone: 'Phone',
  anotherPhone: 'Add another phone',
  removePhone: 'Remove this phone',
  removeNamed: 'Remove {name}',
  removeTitle: 'Remove this contact info?',
  removeDescription: 'Orvo Bot can no longer type it in for you',
  empty: 'Enter a label or a name',
  badEmail: 'Enter an email address, such as ada@example.com',
});
