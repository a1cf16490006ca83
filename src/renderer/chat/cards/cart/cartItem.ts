import { travelMoneyOf } from '../../../../card-formats/money/money.ts';
import { type CartItem, parseCartItem } from '../../../../contracts/host/cartItem.ts';
import { isOutOfStock } from '../shopping/shoppingFacts.ts';
import { buyLinkOf, chosenOptionsOf, type Purchase, variantOf } from '../shopping/purchase.ts';

/** Null for what can't go into a cart: it is out of stock, or beyond what a cart holds. */
export function cartItemOf(purchase: Purchase): CartItem | null {
  const { product, offer } = purchase;
  if (isOutOfStock(offer)) return null;
  const variant = variantOf(purchase);
  const options = chosenOptionsOf(purchase);
  const offerUrl = buyLinkOf(offer);
  const { listPrice, price } = offer;
  return parseCartItem({
    offerUrl,
    options,
    title: product.title,
    imageUrl: variant?.image ?? product.images[0] ?? '',
    variantLabel: options.map(({ value }) => value).join(' · '),
    productUrl: offer.url === offerUrl ? '' : offer.url,
    store: { name: offer.seller, logoUrl: '', siteUrl: URL.parse(offer.url)?.origin ?? '' },
    priceAmountCents: travelMoneyOf(price).minor,
    priceCurrency: price.currency,
    listPriceAmountCents: listPrice?.currency === price.currency ? travelMoneyOf(listPrice).minor : undefined,
    productJson: JSON.stringify({
      ...product,
      alternatives: undefined,
      variants: [{ ...variant, options: purchase.selection, offers: [offer] }],
    }),
  });
}
