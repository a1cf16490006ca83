import { MAX_WEB_ADDRESS_CHARS } from '../checks/commonFields.ts';

export const PURCHASE_LIMITS = {
  chars: {
    title: 200,
    label: 80,
    detail: 200,
    address: 300,
    shipName: 80,
    flightNumber: 10,
    promoNote: 200,
    promoCode: 40,
    giftMessage: 300,
    card: 128,
    orderNumber: 80,
    reason: 300,
    memo: 140,
    url: MAX_WEB_ADDRESS_CHARS,
  },
  maxFlightMinutes: 24 * 60,
  bulkPayments: 20,
  flights: 36,
  travelers: 24,
} as const;
