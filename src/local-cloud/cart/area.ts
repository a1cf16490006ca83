import { fromJsonString, toJsonString } from '@bufbuild/protobuf';
import type { HandlerContext } from '@connectrpc/connect';
import {
  CartMethods,
  OrvoBotCartCheckoutStatus as Status,
  type OrvoBotCartItem,
  OrvoBotCartItemSchema,
} from '../../proto/duzaziru/v1/cart_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { savedForCaller } from '../bot-contents/contentAccess.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import type { Turn } from '../scripted-bot/turn.ts';
import { Refused } from '../world/refused.ts';

interface KeptLine {
  itemJson: string;
  quantity: number;
  addedAtMs: number;
  checkout?: { id: string; startedAtMs: number; status: Status };
}
type Cart = Record<string, KeptLine>;

const keyOf = ({ offerUrl, options }: OrvoBotCartItem) =>
  JSON.stringify([offerUrl, options.map(({ name, value }) => `${name}=${value}`).sort()]);

const wireLineOf = ({ itemJson, quantity, addedAtMs, checkout }: KeptLine) => {
  const { $typeName: _, ...item } = fromJsonString(OrvoBotCartItemSchema, itemJson);
  return {
    ...item,
    quantity,
    addedAtMs: BigInt(addedAtMs),
    checkout: checkout && {
      startedAtMs: BigInt(checkout.startedAtMs),
      status: checkout.status,
      isLocked: true,
    },
  };
};

function withCart(context: HandlerContext, agentId: string, change?: (cart: Cart) => void) {
  const cart = savedForCaller<Cart>(context, agentId, 'cart', () => ({}));
  if (change) {
    change(cart);
    callerOf(context).changes.tell({ kind: 'settings', fields: ['cart'] });
  }
  return { items: Object.values(cart).map(wireLineOf) };
}

/** Notes how the Bot's checkout stands. What was bought leaves the cart, and what is free can be checked out again. */
export function noteCheckout({ account, prompt }: Turn, now: Status | 'bought' | 'free'): void {
  const cart = account.keep<Cart>(`cart of ${prompt.agentId}`, () => ({}));
  for (const [key, line] of Object.entries(cart)) {
    if (!line.checkout) continue;
    if (now === 'bought') delete cart[key];
    else if (now === 'free') delete line.checkout;
    else line.checkout.status = now;
  }
  account.changes.tell({ kind: 'settings', fields: ['cart'] });
}

/** A shopping cart for each Bot. A checkout holds its lines until it is cancelled, or its order answered. */
export const cartArea = ({ clock }: CloudParts): CloudArea => ({
  gates: { orvo_bot_shopping_cart: true },
  methods: [
    backendMethods('OrvoBotService', CartMethods, {
      listOrvoBotCartItems: ({ agentId }, context) => withCart(context, agentId),
      setOrvoBotCartItem: ({ agentId, item, quantity }, context) =>
        withCart(context, agentId, (cart) => {
          if (!item) throw new Refused('invalid', 'Name the item.');
          const [key, itemJson] = [keyOf(item), toJsonString(OrvoBotCartItemSchema, item)];
          if (cart[key]?.checkout) throw new Refused('conflict', 'It is being paid for.');
          if (quantity === 0) delete cart[key];
          else cart[key] = { addedAtMs: Math.round(clock.now()), ...cart[key], itemJson, quantity };
        }),
      removeOrvoBotCartItems: ({ agentId, items }, context) =>
        withCart(context, agentId, (cart) => {
          for (const item of items) delete cart[keyOf(item)];
        }),
      startOrvoBotCartCheckout: ({ agentId, items, checkoutId }, context) =>
        withCart(context, agentId, (cart) => {
          const lines = items.flatMap((item) => cart[keyOf(item)] ?? []);
          if (lines.some(({ checkout }) => checkout)) throw new Refused('conflict', 'It is being paid for.');
          const startedAtMs = Math.round(clock.now());
          for (const line of lines) line.checkout = { id: checkoutId, startedAtMs, status: Status.PENDING };
        }),
      cancelOrvoBotCartCheckout: ({ agentId, checkoutId }, context) =>
        withCart(context, agentId, (cart) => {
          for (const line of Object.values(cart)) if (line.checkout?.id === checkoutId) delete line.checkout;
        }),
    }),
  ],
});
