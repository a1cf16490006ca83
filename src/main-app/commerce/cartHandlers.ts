import type { MainEdgeHandlers } from '../hostArea.ts';
import type { OrvoBotCartClient } from './clients/cart.ts';

export const cartHandlers = (cart: OrvoBotCartClient) =>
  ({
    listCartItems: ({ agentId }) => cart.list(agentId),
    setCartItem: ({ agentId, item, quantity }) => cart.set(agentId, item, quantity),
    removeCartItems: ({ agentId, items }) => cart.remove(agentId, items),
    startCartCheckout: ({ agentId, items, checkoutId }) => cart.startCheckout(agentId, items, checkoutId),
    cancelCartCheckout: ({ agentId, checkoutId }) => cart.cancelCheckout(agentId, checkoutId),
  }) satisfies Partial<MainEdgeHandlers>;
