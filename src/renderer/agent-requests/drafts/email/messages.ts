import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  mail: 'Mail',
  from: { text: 'From', context: 'the sender of an e-mail' },
  cc: 'Cc',
  subject: 'Subject',
  replyTo: 'In reply to',
  needsRecipient: 'Add a recipient to send this',
  notAnAddress: 'Not an email address:',
  removeSignature: 'Remove signature',
  attachments: 'Attachments',
  fileMissing: 'This file can’t be found',
  interrupted: 'The send was interrupted — check your mailbox to see whether it went out',

  otherMac: 'Sends from Mail on {mac}. Open this chat on {mac} to send it.',
  yourMac: 'your Mac',
  isOff: 'Send Email is off for Mail on this Mac',
  needsSetup: 'Opens in Mail for you to send',
  setUp: 'Set up',
  thisMac: 'Sends from Mail on this Mac',
  adminOff: "Your team admin turned off Orvo Bot's access to your Mac, so nothing was sent",
  openOnMac: 'Your Mac isn’t connected. Open Orvo Bot on your Mac to send this.',
  macOffline: "Your Mac isn't connected, so nothing was sent. Open Orvo Bot on your Mac, then try again.",
  opened: 'Opened in Mail. Press Send there.',
  openedNotSetUp:
    "Opened in Mail because sending isn't set up yet. Press Send there, or finish setup in Connect apps › Mac › Mail.",
  openedBccUnchecked:
    "Opened in Mail because Orvo Bot couldn't check the Bcc. Check it and press Send there.",
  openedBccAdded: 'Opened in Mail because Mail added a Bcc. Check it and press Send there.',
  openedChanged: 'Opened in Mail because the email changed before sending. Check it and press Send there.',
  openedNoSubject: "Opened in Mail because an email with no subject can't be checked. Press Send there.",
  openedInBackground: "Opened in Mail because macOS didn't let Mail come forward. Press Send there.",
  openedSameSubject:
    'Another email with this subject is open in Mail, so this one was left open there. Press Send in Mail.',
  inOutbox: "In Mail's Outbox. Mail sends it when it's back online.",
  sentChanged: 'Sent. Mail changed it before sending.',
  unconfirmed: "Couldn't confirm it sent. Check Sent in Mail before sending again.",
});
