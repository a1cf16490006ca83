import { defineMessages } from '../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  approvalNeeded: 'Approval needed: {resolved}',
  approvalNeededToClaim: 'Approval needed to claim {address}',
  claimInbox: 'Claim {address}',
  joinMeeting: 'Join {meeting}',
  needsApproval: 'Needs your approval',
  needsAnswer: 'Has a question for you',
  needsPermission: 'Needs your permission',
  shipment:
    '{merchant} order {orderNumber}: {stage, select, ordered {ordered} shipped {shipped} out_for_delivery {out for delivery} delayed {delayed} delivered {delivered} returned {returned} other {cancelled}}',
});
