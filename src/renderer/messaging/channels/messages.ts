import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  readFailed: 'Couldn’t load the ways to reach your Bots',
  offByAdmin: 'Your team’s admin turned off texting your Bot',

  messages: 'Messages',
  awaitingLink: 'Link your phone to get your Bot’s number',
  copyNumber: 'Copy number',
  addToContacts: 'Add to contacts',
  contactFailed: 'Couldn’t open the contact card. Try again.',
  email: 'Email',
  copyEmail: 'Copy email',
  whatsApp: 'WhatsApp',
  telegram: 'Telegram',
  upcoming: 'Not available yet',
  notifyMe: 'Notify Me',

  phonesFailed: 'Couldn’t load your linked phones',
  linkPhone: 'Link your phone',
  linkPhoneDetail: 'You get a code, and your texts reach your Bots',
  linkAnother: 'Link another number',
  link: 'Link…',
  qrLabel: 'QR code that texts your link code to the Bot',
  qrUnlinked:
    'Scan this code with your phone’s camera and send the code to the Bot or <0>send code manually</0>',
  qrAnother:
    'Scan the QR code with your phone’s camera and send the code to the Bot as a message or <0>send code manually</0>',
  arrivedAsSms:
    'Your text arrived as SMS. Turn on iMessage, or RCS chats in Google Messages, and send it again.',
  qrFailed: 'Couldn’t get a code to scan',
  tryAgain: 'Try again',
  copyCode: 'Click to copy the code',
  copied: 'Copied',
});
