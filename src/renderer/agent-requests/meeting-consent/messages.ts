import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  meetings: 'Meetings',
  title: 'Before {botName} joins meetings',
  notice:
    '{botName} joins as its own participant, hears what’s said and keeps a transcript. You’re responsible for telling the others, and for getting their consent where the law requires it.',
  acknowledge: 'Acknowledge',
  reject: 'Reject',
  acknowledging: 'Acknowledging',
  rejecting: 'Rejecting',
  acknowledged: 'Acknowledged',
  rejected: 'Rejected',
});
