import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  closeNotice: 'Close',
  messageTo: 'Message {name}',
  messageInThread: 'Message {name} in this thread',
  send: { text: 'Send', context: 'a message' },
  sendingPaused: 'Your Bots’ computer is being rebuilt. You can send again in a moment.',
  close: 'Close',

  addFiles: 'Add files',
  attachments: 'Attachments',
  removeNamed: 'Remove {name}',
  sameName: '{name} ({number})',
  couldNotAttachImage: 'Couldn’t attach the marked-up image.',
  dropToAttach: 'Drop to attach',
  vaultDropTitle: 'Drop a photo of your card',
  vaultDropHint: 'It goes to your vault, not into the chat.',

  cardPhotoTitle: '{count, plural, one {This looks like a card} other {These look like cards}}',
  cardPhotoBody:
    '{count, plural, one {Save it to Vault so Orvo Bot can pay with it later} other {Save them to Vault so Orvo Bot can pay with them later}}',
  saveToVault: 'Save to Vault',
  dismiss: 'Dismiss',

  replyingTo: 'Replying to <0/>',
  jumpToReplied: 'Jump to replied message',
  cancelReply: 'Cancel reply',
  repliedMessage: 'Earlier message',

  recoveryWaits: 'One of your messages wasn’t sent',
  addRecovery: 'Add to this one',
  discardRecovery: 'Discard',

  groupNoticeTitle: 'One Bot is usually quicker',
  groupNoticeBody:
    'In a group, every Bot reads every message. A single Bot can ask the others when it needs them.',
  groupNoticeAction: 'Talk to one Bot',

  openCloudAgentsIn: 'Open cloud agents in',
});
