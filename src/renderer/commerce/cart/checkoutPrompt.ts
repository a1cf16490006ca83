import { formatMoneyText } from '../../../card-formats/money/moneyText.ts';
import type { CartItem, CartLine } from '../../../contracts/host/cartItem.ts';
import type { PaymentMethod } from '../../../contracts/host/methods/vault.ts';
import { cleanRequestText } from '../../chat/cards/actions/requestText.ts';

/** What the user has settled ahead. For the rest the Bot asks. */
export interface CheckoutOptions {
  payment?: { kind: PaymentMethod['kind']; name: string } | undefined;
  /** Name of a saved address. */
  address?: string | undefined;
}

const hostOf = ({ store }: CartItem): string => URL.parse(store.siteUrl)?.host ?? '';

/** The lines of each store, in the order in which the stores first appear. */
export const storesOf = (lines: readonly CartLine[]): CartLine[][] => [
  ...Map.groupBy(lines, ({ item }) => hostOf(item) || item.store.name).values(),
];

/** A wallet makes a card for one merchant, so it can't pay several at once. */
const needsOrderPerStore = ({ payment }: CheckoutOptions) =>
  payment !== undefined && payment.kind !== 'vault_card';

const CLOSING = 'Buy nothing before I approve it on that card.';

function orderCardLine(storeCount: number, options: CheckoutOptions): string {
  if (storeCount === 1)
    return `Send one order checkout card as soon as the checkout is ready, so I can review and pay it. ${CLOSING}`;
  if (needsOrderPerStore(options))
    return `With that payment method each store's order needs its own card, so send one order checkout card per store, one store at a time: send the next store's card only once I've paid or cancelled the one before. ${CLOSING}`;
  return [
    "When every store's checkout is ready, send one order card for the whole cart with separatePayments true: one payment per store, titled with the store's name, its items as the detail, the amount that store charges with shipping and tax included, and the https link of that store's checkout page.",
    "That card has no shipping address, so enter the address at each store's checkout.",
    'If only one store is left, send a plain order card for it instead.',
    CLOSING,
    'After I pay, pay the stores one at a time.',
  ].join(' ');
}

function settledLines({ payment, address }: CheckoutOptions, storeCount: number): string[] {
  const orders = storeCount === 1 ? 'the order' : 'every order';
  return [
    ...(payment ? [`Pay for ${orders} with ${cleanRequestText(payment.name)}.`] : []),
    ...(address ? [`Ship ${orders} to my saved address ${cleanRequestText(address)}.`] : []),
  ];
}

const linkOf = (url: string) => URL.parse(url)?.href ?? '';

function itemEntry({ item, quantity }: CartLine): string {
  const { title, variantLabel, priceAmountCents: minor, priceCurrency: currency, options } = item;
  const named = cleanRequestText(title) + (variantLabel && ` (${cleanRequestText(variantLabel)})`);
  // A symbol alone doesn't say whose dollars.
  const price = `${formatMoneyText({ minor, currency }, 'en')} ${currency}`;
  const chosen = options.map(({ name, value }) => `${cleanRequestText(name)}: ${cleanRequestText(value)}`);
  const details = [
    ['Buy at', linkOf(item.offerUrl)],
    ['Options', chosen.join('; ')],
    ['Product page', linkOf(item.productUrl)],
  ].filter(([, value]) => value);
  return [
    `- ${quantity} × ${named}, ${price} each`,
    ...details.map(([label, value]) => `  ${label}: ${value}`),
  ].join('\n');
}

function storeBlock(lines: readonly CartLine[], index: number): string {
  const { item } = lines[0]!;
  const host = hostOf(item);
  const heading = `Store ${index + 1}: ${cleanRequestText(item.store.name)}${host && ` (${host})`}`;
  return [heading, ...lines.map(itemEntry)].join('\n');
}

/** Begins the prompt, and so tells it from others in the conversation. */
export const CHECKOUT_OPENING = 'Check out my shopping cart.';

/** The prompt by which the Bot checks the cart out. Fixed English, since it is read by the Bot. */
export function cartCheckoutPromptOf(lines: readonly CartLine[], options: CheckoutOptions = {}): string {
  const stores = storesOf(lines);
  return [
    CHECKOUT_OPENING,
    stores.length === 1
      ? 'Go to the store, add every item below to its cart with the listed options and quantity, and start checkout.'
      : `Work on all ${stores.length} stores at the same time, one task per store started together, not one store after another. At each store, add every item listed for it to its cart with the listed options and quantity, and start checkout.`,
    ...settledLines(options, stores.length),
    orderCardLine(stores.length, options),
    "For an item with no Buy at link, find it on its store's site.",
    "If an item is unavailable, its options can't be chosen, or its price is different from the one listed, say so for that store and keep going with the rest.",
    '',
    stores.map(storeBlock).join('\n\n'),
  ].join('\n');
}

/** What the Bot is told when the user cancels before there is an order to cancel. */
export const CANCEL_CHECKOUT_PROMPT =
  'Stop the checkout of my shopping cart. Buy nothing of it, and send me no order card for it any more.';
