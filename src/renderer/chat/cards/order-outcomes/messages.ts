import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  placed: 'Order placed',
  unconfirmed: 'Order not yet confirmed',
  cancelled: 'Order cancelled',
  failed: "Couldn't place the order",
  cardChallenge: 'Your bank wants you to confirm this payment',
  withNumber: '{headline} · Order {orderNumber}',
  withReason: '{headline} · {reason}',

  checkIn: 'Check-in from {time}',
  checkOut: 'Check-out by {time}',
  roomAndNights: '{roomName} · {nights, plural, one {# night} other {# nights}}',
  freeCancellation: 'Free cancellation until {deadline}',
  partialRefund: '{amount} back if you cancel before {deadline}',
  noRefund: 'Non-refundable',
  dueAtHotelLater: '{amount} more is due at the hotel',
  submitted: 'Booking submitted',
  bookingStep: 'Booking with {hotelName}',
  bookingStepDetail: 'This can take a few minutes',
  unconfirmedStep: 'Not confirmed by {hotelName} yet',
  unconfirmedStepDetail: 'Don’t book again until you hear back',
  confirmationStep: 'Awaiting confirmation',
});
