import type { CommerceMoney } from '../../../../card-formats/money/money.ts';
import type { Product, ProductVariant, ShoppingOffer } from '../../../../card-formats/shopping/product.ts';

export interface ProductPicture {
  url: string;
  alt: string;
}

export interface ProductRating {
  score: number;
  count: number | undefined;
}

/** What a tile or row says of a product. */
export interface ProductView {
  id: string;
  title: string;
  store: { name: string; siteUrl: string; logoUrl?: string };
  images: ProductPicture[];
  price: CommerceMoney;
  listPrice: CommerceMoney | undefined;
  badge: string | undefined;
  note: string | undefined;
  rating: ProductRating | undefined;
}

export const isOutOfStock = (offer: ShoppingOffer): boolean => offer.availability === 'out_of_stock';

/** What a card shows of a product: the selected variant or the first, and its first offer that can be had. */
export function shownOfferOf({
  variants,
}: Product): { variant: ProductVariant; offer: ShoppingOffer } | null {
  const variant = variants.find(({ selected }) => selected) ?? variants[0];
  const offer = variant?.offers.find((each) => !isOutOfStock(each)) ?? variant?.offers[0];
  return variant && offer ? { variant, offer } : null;
}

export function shoppingLayoutOf(picks: number): 'single' | 'list' | 'carousel' {
  if (picks === 1) return 'single';
  return picks <= 3 ? 'list' : 'carousel';
}
