import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  // The inbox
  emailAddress: 'Email address',
  copyAddress: 'Copy email address',
  chooseAnother: 'Choose another',
  turnOn: 'Turn on',
  save: 'Save',
  heldInbox: 'Orvo Bot can’t send or receive mail with it until you turn it on',
  usedInbox: 'Bots send and get mail here',
  nameField: { text: 'Name', context: 'the part of an email address before the at sign' },
  sameAddress: 'That is the address that you have.',
  badName: 'Use 3 to 64 letters, digits, dots, dashes or underscores. Begin with a letter or digit.',
  inboxUnread: 'Couldn’t read the inbox',
  wantsInbox: 'To get mail at an address of its own',
  chooseAddress: 'Choose an address',
});
