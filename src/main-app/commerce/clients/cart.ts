import { type CartItem, type CartLine, parseCartLine } from '../../../contracts/host/cartItem.ts';
import {
  CartMethods,
  OrvoBotCartCheckoutStatus as Status,
  type OrvoBotCartItem,
} from '../../../proto/duzaziru/v1/cart_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';

const CartService = serviceOf('duzaziru.v1.OrvoBotService', CartMethods);

const STATUSES = new Map([
  [Status.PENDING, 'pending'],
  [Status.AWAITING_PAYMENT, 'awaiting_payment'],
  [Status.PAYING, 'paying'],
  [Status.FAILED, 'failed'],
  [Status.EXPIRED, 'expired'],
  [Status.SKIPPED, 'skipped'],
]);

const lineOf = ({ quantity, addedAtMs, isSoldOut, checkout, ...item }: OrvoBotCartItem) =>
  parseCartLine({
    item: {
      ...item,
      priceAmountCents: Number(item.priceAmountCents),
      listPriceAmountCents: Number(item.listPriceAmountCents),
    },
    quantity,
    addedAtMs: Number(addedAtMs),
    isSoldOut,
    checkout: checkout && {
      startedAtMs: Number(checkout.startedAtMs),
      status: STATUSES.get(checkout.status),
      isLocked: checkout.isLocked,
    },
  });

const linesOf = ({ items }: { items: OrvoBotCartItem[] }): CartLine[] =>
  items.flatMap((item) => lineOf(item) ?? []);

/** Without the product's JSON, which is large and needed only where a line is stored. */
const wireItemOf = (item: CartItem) => ({
  ...item,
  priceAmountCents: BigInt(item.priceAmountCents),
  listPriceAmountCents: BigInt(item.listPriceAmountCents ?? 0),
  productJson: '',
});

export type OrvoBotCartClient = ReturnType<typeof createCartClient>;

/** Each call answers with all of the Bot's cart lines that this app can read. */
export function createCartClient(deps: BotClientDeps) {
  const { service, callOptions } = botClient(CartService, deps);
  return {
    list: async (agentId: string) => linesOf(await service().listOrvoBotCartItems({ agentId }, callOptions)),
    async set(agentId: string, given: CartItem, quantity: number) {
      const item = { ...wireItemOf(given), productJson: given.productJson ?? '' };
      return linesOf(await service().setOrvoBotCartItem({ agentId, item, quantity }, callOptions));
    },
    remove: async (agentId: string, items: readonly CartItem[]) =>
      linesOf(await service().removeOrvoBotCartItems({ agentId, items: items.map(wireItemOf) }, callOptions)),
    async startCheckout(agentId: string, items: readonly CartItem[], checkoutId: string) {
      const request = { agentId, items: items.map(wireItemOf), checkoutId };
      return linesOf(await service().startOrvoBotCartCheckout(request, callOptions));
    },
    cancelCheckout: async (agentId: string, checkoutId: string) =>
      linesOf(await service().cancelOrvoBotCartCheckout({ agentId, checkoutId }, callOptions)),
  };
}
