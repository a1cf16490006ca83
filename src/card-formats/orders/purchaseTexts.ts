import type { Texts } from '../../foundation/messages/texts.ts';
import type { BookedStay } from '../hotels/stay.ts';
import { chargeTexts, paymentTexts } from './messages.ts';
import { type OrderContact, type OrderFlight, type ShipTo, shipToText } from './orderLines.ts';

export interface CheckoutSummaryInput {
  flights?: readonly OrderFlight[];
  stay?: BookedStay;
  travelers?: readonly string[];
  /** For each traveler, what else is passed on, such as the date of birth. */
  travelerDetails?: readonly string[];
  contact?: OrderContact;
  shipTo?: ShipTo;
  requiresShipping?: boolean;
}

function travelersSentence({ travelers = [], travelerDetails }: CheckoutSummaryInput, label: string): string {
  const named = travelers.map((name, index) =>
    travelerDetails?.[index] ? `${name} (${travelerDetails[index]})` : name,
  );
  return named.length === 0 ? '' : ` ${label}: ${named.join(', ')}.`;
}

const contactSentence = ({ contact }: CheckoutSummaryInput, what: string) =>
  contact ? ` ${what} go to ${contact.email} and ${contact.phone}.` : '';

/** Appended as it is to an order's English summary. */
export function checkoutSummaryTail(order: CheckoutSummaryInput): string {
  if (order.flights)
    return travelersSentence(order, 'Travelers') + contactSentence(order, 'Tickets and updates');
  if (order.stay) {
    const { hotel, roomName, stay } = order.stay;
    return (
      ` Stay: ${hotel.name}, ${roomName} · ${stay.checkInDate} to ${stay.checkOutDate}.` +
      travelersSentence(order, 'Guests') +
      contactSentence(order, 'The confirmation and updates')
    );
  }
  if (order.shipTo) return ` Ships to ${shipToText(order.shipTo)}.`;
  return order.requiresShipping === false ? '' : ' No shipping address: pay only if nothing needs to ship.';
}

export interface PaymentConfirmation {
  /** Formatted money. */
  amount: string;
  site: string;
  merchant: string;
  item?: string;
  address?: string;
  shipsNothing?: boolean;
}

function variantOf({ item, address, shipsNothing }: PaymentConfirmation) {
  const withoutAddress = shipsNothing ? 'shipsNothing' : 'noAddress';
  return `${address ? 'address' : withoutAddress}${item ? 'WithItem' : ''}` as const;
}

const placeholdersOf = ({ amount, site, merchant, item = '', address = '' }: PaymentConfirmation) => ({
  amount,
  site,
  merchant,
  item,
  address,
});

export const paymentConfirmationText = (texts: Texts, values: PaymentConfirmation, payment: string): string =>
  texts.say(paymentTexts[variantOf(values)], { ...placeholdersOf(values), payment });

export const chargeConfirmationText = (texts: Texts, values: PaymentConfirmation): string =>
  texts.say(chargeTexts[variantOf(values)], placeholdersOf(values));
