import type { Product, ShoppingOffer } from '../../../../card-formats/shopping/product.ts';
import { ownMember } from '../../../../foundation/validate/records.ts';
import { cleanRequestText } from '../../../chat/cards/actions/requestText.ts';
import { isOutOfStock, shownOfferOf } from '../../../chat/cards/shopping/shoppingFacts.ts';
import { chosenProductText, type Purchase, variantOf } from '../../../chat/cards/shopping/purchase.ts';
import type { SelectedOptions } from '../../../chat/cards/shopping/variantImages.ts';

export interface ShownPurchase {
  /** What the cart takes: this very choice, at a known price. */
  priced: Purchase | null;
  /** What the Bot can be asked to buy. Without a price, the Bot finds that out in the shop. */
  toBuy: Purchase | null;
  /** Names the shop. */
  storeOffer: ShoppingOffer | null;
}

const hasChoice = ({ variants }: Product, choice: SelectedOptions) =>
  variants.some(({ options }) =>
    Object.entries(choice).every(([name, value]) => ownMember(options, name) === value),
  );

const offerUrlsOf = ({ variants }: Product) =>
  new Set(variants.flatMap(({ offers }) => offers.map(({ url }) => url)));

/** A lookup asks only by the product's position on its card, and the Bot may have replaced the card. */
const isSameProduct = (a: Product, b: Product) =>
  (a.productId !== undefined && a.productId === b.productId) ||
  a.title === b.title ||
  !offerUrlsOf(a).isDisjointFrom(offerUrlsOf(b));

/**
 * What was looked up about a card's product. If that lacks the choice that was shown, or was cut short and lacks others,
 * the card's choices stay: nobody who opens a blue coat may find themselves buying a red one.
 */
export function withShownChoices(
  { product: found, truncated }: { product: Product; truncated: boolean },
  given: Product,
  shown: SelectedOptions,
): Product {
  if (!isSameProduct(found, given)) return given;
  const { options, variants } = given;
  const needed = truncated ? [shown, ...variants.map((variant) => variant.options)] : [shown];
  if (needed.every((choice) => hasChoice(found, choice))) return found;
  const { options: _options, ...rest } = found;
  return { ...rest, ...(options && { options }), variants };
}

/** Prefers an offer that can be had, and the shop that was shown: a lookup has other offers too, in any order. */
function offerLike(offers: readonly ShoppingOffer[], shown: ShoppingOffer): ShoppingOffer | undefined {
  const inStock = offers.filter((offer) => !isOutOfStock(offer));
  const choice = inStock.length > 0 ? inStock : offers;
  return (
    choice.find(({ url }) => url === shown.url) ??
    choice.find(({ seller }) => seller === shown.seller) ??
    choice[0]
  );
}

/** What can be done about the user's choice. */
export function shownPurchaseOf(
  product: Product,
  selection: SelectedOptions,
  shownOffer: ShoppingOffer,
): ShownPurchase {
  const variant = variantOf({ product, selection });
  if (!variant) {
    const first = shownOfferOf(product);
    const storeOffer = first && (offerLike(first.variant.offers, shownOffer) ?? first.offer);
    return { priced: null, toBuy: storeOffer && { product, selection, offer: storeOffer }, storeOffer };
  }
  const storeOffer = offerLike(variant.offers, shownOffer) ?? null;
  const priced = storeOffer && { product, selection, offer: storeOffer };
  return { priced, toBuy: storeOffer && isOutOfStock(storeOffer) ? null : priced, storeOffer };
}

export function notifyRequestText(
  product: Product,
  selection: SelectedOptions,
  offer: ShoppingOffer | null,
): string {
  const named = chosenProductText({ product, selection });
  if (!offer) return `Tell me when ${named} is in stock`;
  return `Tell me when ${named} is back in stock at ${cleanRequestText(offer.seller)}\n${URL.parse(offer.url)?.href ?? ''}`;
}
