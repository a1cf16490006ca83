import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  meetings: 'Meetings',
  title: 'Before {botName} joins meetings',
  notice:
    '{botName} joins as a participant of its own, hears what is said and keeps a transcript. You are responsible for telling the others, and for getting their consent where the law asks for it.',
  acknowledge: 'Acknowledge',
  reject: 'Reject',
  acknowledging: 'Acknowledging',
  rejecting: 'Rejecting',
  acknowledged: 'Acknowledged',
  rejected: 'Rejected',
});
