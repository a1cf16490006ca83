import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  teamTitle: 'Invite teammates',
  teamNamedTitle: 'Invite people to {team}',
  teamDetail: 'They join as members, and can use the Bots that your team shares.',
  addresses: 'Email addresses',
  addressesHint: 'Separate them with commas.',
  notAnAddress: 'Not an email address',
  tooMany: 'You can invite {count, plural, one {# person} other {# people}} at a time.',
  inviteSent: 'Invite sent',
  inviteFailed: 'Couldn’t be sent',
  inviteUnsure: 'May have been sent. If nothing arrives, give them the link.',
  sendInvites: 'Send invites',
  copyInviteLink: 'Copy invite link',
  linkCopied: 'Link copied',
  linkNotCopied: 'Couldn’t copy',
  inviteLink: 'Invite link',
  close: 'Close',
});
