import type { Product, ProductVariant, ShoppingOffer } from '../../../../card-formats/shopping/product.ts';
import type { ShoppingCard } from '../../../../card-formats/shopping/shopping.ts';
import { type ProductView, shownOfferOf } from './shoppingFacts.ts';
import { productImagesFor } from './variantImages.ts';

/** One product as the card shows it. */
export interface ShoppingPick {
  /** The product's place in the card as the Bot sent it. */
  index: number;
  source: Product;
  variant: ProductVariant;
  offer: ShoppingOffer;
  product: ProductView;
}

function shoppingProductView(source: Product, id: string, index: number): ShoppingPick | null {
  const shown = shownOfferOf(source);
  if (!shown) return null;
  const { variant, offer } = shown;
  const { title, badge, note, rating } = source;
  const product = {
    id,
    title,
    store: { name: offer.seller, siteUrl: offer.url },
    images: productImagesFor(source, variant, {}).map((url) => ({ url, alt: title })),
    price: offer.price,
    listPrice: offer.listPrice,
    badge,
    note,
    rating: rating && { score: rating.value, count: rating.count },
  };
  return { index, source, variant, offer, product };
}

/**
 * A product's own id may be missing, or the same as another's. The prefix tells apart cards that are shown together.
 */
export const picksOf = (
  { products, places }: Pick<ShoppingCard, 'products' | 'places'>,
  prefix = '',
): ShoppingPick[] =>
  products.flatMap((each, at) => {
    const index = places?.[at] ?? at;
    return shoppingProductView(each, `${prefix}${index}/${each.productId ?? ''}`, index) ?? [];
  });
