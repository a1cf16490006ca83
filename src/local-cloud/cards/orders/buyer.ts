import type { Order } from '../../../card-formats/orders/order.ts';
import { type PurchasePayment, WALLET_METHODS } from '../../../card-formats/orders/payment.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import type { Turn } from '../../scripted-bot/turn.ts';
import { savedItemsOf } from '../../vault/vaultItems.ts';
import { type CloudAccount, nameOf } from '../../world/accounts.ts';

/** An order that doesn't say yet who pays for it. */
export type OrderDraft = Omit<Order, 'orderId' | 'payment' | 'shipTo'>;

const PHONE = '+447700900123';
const USUAL_ADDRESS = '14 Castle Lane, Bristol, BS1 4DJ';

// What the request to check out a cart has settled.
const PAY_WITH = /^Pay for (?:the|every) order with (.+)\.$/m;
const SHIP_TO = /^Ship (?:the|every) order to my saved address (.+)\.$/m;

/** The user, and who comes along. */
export const travelersOf = ({ identity }: CloudAccount, count: number): string[] =>
  [nameOf(identity), 'Rhys Howell'].slice(0, count);

function paymentOf({ account, prompt }: Pick<Turn, 'account' | 'prompt'>): PurchasePayment {
  const [, chosen = ''] = PAY_WITH.exec(prompt.text) ?? [];
  const wallet = chosen.toLowerCase().replace(' ', '_');
  if (isOneOf(WALLET_METHODS, wallet)) return { method: wallet };
  const saved = savedItemsOf(account).flatMap(({ id, card }) => (card ? [{ id, ...card }] : []));
  const card = saved.find(({ last4 }) => chosen.endsWith(`, ending in ${last4}`)) ?? saved[0];
  if (!card) return { method: 'stripe_link' };
  return { method: 'vault_card', brand: card.brand, last4: card.last4, cardId: card.id };
}

function shipToOf({ account, prompt }: Pick<Turn, 'account' | 'prompt'>) {
  const [, chosen] = SHIP_TO.exec(prompt.text) ?? [];
  const saved = savedItemsOf(account).filter(({ contact }) => contact);
  const { contact } =
    saved.find(({ title, contact: { line1 = '' } = {} }) => chosen === `${title}, ${line1}`) ??
    saved[0] ??
    {};
  if (!contact) return { name: nameOf(account.identity), address: USUAL_ADDRESS };
  const { name, line1, line2, city, region, postalCode } = contact;
  const town = [city, region, postalCode].filter(Boolean).join(' ');
  return {
    name: name || nameOf(account.identity),
    address: [line1, line2, town].filter(Boolean).join(', '),
  };
}

/** The order in the user's name: paid and shipped as their request says, else as they usually do. */
export function withBuyer(
  turn: Pick<Turn, 'account' | 'prompt'>,
  bought: OrderDraft,
): Omit<Order, 'orderId'> {
  const { flights, stay, bulkPayments } = bought;
  const isTrip = flights !== undefined || stay !== undefined;
  return {
    ...(isTrip && {
      travelers: travelersOf(turn.account, stay?.stay.adults ?? 1),
      contact: { email: turn.account.identity.email, phone: PHONE },
    }),
    ...(!isTrip && !bulkPayments && { shipTo: shipToOf(turn) }),
    ...bought,
    payment: paymentOf(turn),
  };
}
