import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  messages: { text: 'Messages', context: 'the app' },
  sentFrom: 'The message will be sent from {machineLabel}',
  openSettings: 'Open Settings',
  tryAgain: 'Try again',
  'not-on-mac': 'Open Orvo Bot on your Mac to send this text',
  'group-unconfirmed': "Messages couldn't confirm this group chat",
  'mac-offline': 'Reconnecting to this Mac…',
  'messages-off': 'Turn on Messages for this Mac to send this text',
  'send-off': 'Turn on Send Texts for this Mac to send this text',
  'automation-missing': 'Allow Orvo Bot to use Messages on this Mac to send this text',
  interrupted: 'May have been sent. Check Messages before sending it again.',
});

/** Texts by the code of a send's error. */
export const sendErrors = defineMessages({
  timeout: 'Sending timed out. It may have been sent, so check Messages before sending it again.',
  no_response: "Messages didn't respond. It may still send, so check Messages before sending it again.",
  mac_went_offline:
    'Your Mac went offline while sending, so it may or may not have gone out. Check Messages on your Mac before sending it again.',
  mac_offline:
    "Your Mac seems to be offline, so the message probably wasn't sent. Check Messages on your Mac before sending it again.",
  recipient_unreachable: "Messages couldn't reach this recipient, so nothing was sent",
  chat_not_found: "Messages couldn't find this chat, so nothing was sent",
  messages_off: 'Messages is off for your Mac, so nothing was sent. Turn it on in Settings.',
  automation_denied:
    "Orvo Bot isn't allowed to use Messages, so nothing was sent. Allow it in macOS Settings, then try again.",
});
