import { defineMessages } from '../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  approvalNeeded: 'Approval needed: {resolved}',
  approvalNeededToClaim: 'Approval needed to claim {address}',
  claimInbox: 'Claim {address}',
  joinMeeting: 'Join {meeting}',
  wantsApproval: '{botName} needs your approval',
  wantsCommand: '{botName} wants to run a command',
  wantsBrowser: '{botName} wants to act in the browser',
  wantsComputer: '{botName} wants to act on its computer',
  wantsConnector: '{botName} wants to use a connector',
  wantsInbox: '{botName} wants an email address',
  wantsMeeting: '{botName} wants to join a meeting',
  wantsCall: '{botName} wants to make a call',
  wantsToShareOnCall: '{botName} wants to share this on a call',
  wantsToAgreeOnCall: '{botName} wants to agree to these terms',
  toolDeletes: '{botName} wants to delete something in {serverName}.',
  toolSends: '{botName} wants to send something with {serverName}.',
  toolChanges: '{botName} wants to change something in {serverName}.',
  toolUses: '{botName} wants to use {serverName}.',
  needsApproval: 'Needs your approval',
  needsAnswer: 'Has a question for you',
  needsPermission: 'Needs your permission',
  shipment:
    '{merchant} order {orderNumber}: {stage, select, ordered {ordered} shipped {shipped} out_for_delivery {out for delivery} delayed {delayed} delivered {delivered} returned {returned} other {cancelled}}',
});
