import type { Product, ShoppingOffer } from '../../../../card-formats/shopping/product.ts';
import { requestText } from '../../../chat/cards/actions/requestText.ts';
import { isOutOfStock, shownOfferOf } from '../../../chat/cards/shopping/shoppingFacts.ts';
import { chosenProductText, type Purchase, variantOf } from '../../../chat/cards/shopping/purchase.ts';
import type { Selection } from '../../../chat/cards/shopping/variantImages.ts';

export interface ShownPurchase {
  /** What the cart takes: this very choice, at a known price. */
  priced: Purchase | null;
  /** What the Bot can be asked to buy. Without a price, the Bot finds that out in the shop. */
  toBuy: Purchase | null;
  /** Names the shop. */
  storeOffer: ShoppingOffer | null;
}

/** What can be done about the user's choice. */
export function shownPurchaseOf(product: Product, selection: Selection): ShownPurchase {
  const variant = variantOf({ product, selection });
  if (!variant) {
    const storeOffer = shownOfferOf(product)?.offer ?? null;
    return { priced: null, toBuy: storeOffer && { product, selection, offer: storeOffer }, storeOffer };
  }
  const offer = variant.offers.find((each) => !isOutOfStock(each));
  const storeOffer = offer ?? variant.offers[0] ?? null;
  return {
    priced: storeOffer && { product, selection, offer: storeOffer },
    toBuy: offer ? { product, selection, offer } : null,
    storeOffer,
  };
}

export function notifyRequestText(
  product: Product,
  selection: Selection,
  offer: ShoppingOffer | null,
): string {
  const named = chosenProductText({ product, selection });
  if (!offer) return `Tell me when ${named} is in stock`;
  return `Tell me when ${named} is back in stock at ${requestText(offer.seller)}\n${URL.parse(offer.url)?.href ?? ''}`;
}
