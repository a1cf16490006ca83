import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import {
  agentId,
  flag,
  nonBlankText,
  text,
  wholeNumber,
} from '../../../foundation/validate/namedValidators.ts';
import { payloadRead } from '../../../foundation/validate/payload.ts';
import {
  type Checked,
  rpcArray,
  rpcNullable,
  rpcObject,
  rpcOptional,
} from '../../../foundation/validate/rpcValidator.ts';
import { CART_QUANTITY_MAX, type CartLine, parseCartItem } from '../cartItem.ts';
import { type LibraryPin, parseLibraryPin } from '../libraryPin.ts';

export const sidebarSection = rpcObject({ id: text, name: text, agentIds: rpcArray(agentId) });
export type SidebarSectionRecord = Checked<typeof sidebarSection>;

const pin = payloadRead('Library pin', parseLibraryPin);
const item = payloadRead('cart item', parseCartItem);
const items = rpcArray(item);

/** The order of the sidebar. Null is a list that nobody has made yet. */
export const sidebarMethods = {
  getHostPinnedAgents: rpcMethod<string[] | null>().noArgs,
  getServerPinnedAgents: rpcMethod<string[] | null>().noArgs,
  /** The list as the box then has it, or null when the box couldn't be reached. */
  setHostPinnedAgents: rpcMethod<string[] | null>().args({ pinnedAgentIds: rpcArray(agentId) }),

  getHostSidebarSections: rpcMethod<SidebarSectionRecord[] | null>().args({ accountSlot: rpcNullable(text) }),
  /** `base` is what the edit was made from, so that edits on two computers can be joined. */
  setHostSidebarSections: rpcMethod<SidebarSectionRecord[]>().args({
    sections: rpcArray(sidebarSection),
    base: rpcOptional(rpcNullable(rpcArray(sidebarSection))),
    accountSlot: rpcNullable(text),
  }),
};

/** Each method answers with all of the Bot's pins. */
export const libraryPinMethods = {
  listLibraryPins: rpcMethod<LibraryPin[]>().args({ agentId }),
  setLibraryPin: rpcMethod<LibraryPin[]>().args({ agentId, pin, isPinned: flag }),
  mergeLibraryPins: rpcMethod<LibraryPin[] | 'absent'>().args({ agentId, pins: rpcArray(pin) }),
};

/** Each method answers with the whole cart. */
export const cartMethods = {
  listCartItems: rpcMethod<CartLine[]>().args({ agentId }),
  /** A quantity of 0 takes the item out. */
  setCartItem: rpcMethod<CartLine[]>().args({
    agentId,
    item,
    quantity: wholeNumber(`integer from 0 to ${CART_QUANTITY_MAX}`, 0, CART_QUANTITY_MAX),
  }),
  removeCartItems: rpcMethod<CartLine[]>().args({ agentId, items }),
  startCartCheckout: rpcMethod<CartLine[]>().args({ agentId, items, checkoutId: nonBlankText }),
  cancelCartCheckout: rpcMethod<CartLine[]>().args({ agentId, checkoutId: nonBlankText }),
};
