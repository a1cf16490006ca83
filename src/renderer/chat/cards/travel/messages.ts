import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  flightTimes: 'Departs {departs}, arrives {arrives}',
});
