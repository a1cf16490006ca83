import type { PlaceDetails } from '../../card-formats/places/placeDetails.ts';
import type { PlacesCard } from '../../card-formats/places/places.ts';
import type { Product } from '../../card-formats/shopping/product.ts';
import type { ShoppingCard } from '../../card-formats/shopping/shopping.ts';
import type { TryOnImage } from '../host/tryOnImage.ts';

/** How any lookup of a card may fail. */
type Refusal = 'unavailable' | 'rate_limited' | 'failed';

export type PlacesAreaAnswer =
  { status: 'found'; card: PlacesCard } | { status: Refusal | 'empty' | 'not_searchable' };

export type PlaceDetailsAnswer =
  { status: 'found'; details: PlaceDetails } | { status: Refusal | 'not_on_card' };

export type SimilarProductsAnswer =
  { status: 'found'; card: ShoppingCard } | { status: Refusal | 'empty' | 'not_searchable' };

export type ProductLookupAnswer =
  { status: 'found'; product: Product; truncated: boolean } | { status: Refusal | 'not_found' };

export type TryOnRefusal = Refusal | 'not_found' | 'no_selfie' | 'content_blocked' | 'limit_reached';
export type TryOnAnswer = { status: 'generated'; image: TryOnImage } | { status: TryOnRefusal };

export interface CheckoutLink {
  url: string;
  seller: string;
  fetchedAtMs: number;
  expiresAtMs: number;
}
export type CheckoutLinkRefusal = Refusal | 'not_resolvable' | 'separate_tickets' | 'no_match';
export type CheckoutLinkAnswer = ({ status: 'resolved' } & CheckoutLink) | { status: CheckoutLinkRefusal };
