import { randomUUID } from 'node:crypto';
import type { HandlerContext } from '@connectrpc/connect';
import type { Product, ProductVariant } from '../../card-formats/shopping/product.ts';
import type { TryOnImage } from '../../contracts/host/tryOnImage.ts';
import {
  CardLookupsMethods,
  OrvoBotShoppingProductLookupOutcome as LookupOutcome,
  OrvoBotSimilarProductsSearchOutcome as SearchOutcome,
  OrvoBotTryOnImageOutcome as TryOnOutcome,
} from '../../proto/duzaziru/v1/card_lookups_pb.js';
import { type BackendMethods, backendMethods, callerOf } from '../backend/methods.ts';
import { selfieOf } from '../vault/profileMethods.ts';
import { type CardAddress, cardAt } from './cardAt.ts';
import { shoppingShowcase, withSizes } from './shoppingShowcase.ts';
import type { Scene } from './showcase.ts';

const MOST_LOOKS_OF_A_PRODUCT = 8;
/** What an answer has room for. */
const MOST_VARIANTS = 4;

/** The variant with the offers of all shops, of which the Bot's pick is one. */
const fromAllShops = (variant: ProductVariant): ProductVariant => ({
  ...variant,
  offers: variant.offers.flatMap((offer) => [
    {
      ...offer,
      seller: 'Marram Goods',
      url: offer.url.replace(/\/\/\w+/, '//marram'),
      price: { ...offer.price, amount: Math.ceil(offer.price.amount * 1.1) },
      listPrice: undefined,
    },
    offer,
  ]),
});

function productAt(at: CardAddress & { productIndex: number }, context: HandlerContext): Product | undefined {
  const card = cardAt(at, context);
  if (card?.kind !== 'shopping') return undefined;
  return card.products[card.places?.indexOf(at.productIndex) ?? at.productIndex];
}

const tryOnsOf = (context: HandlerContext) =>
  callerOf(context).keep('try-ons', (): { images: TryOnImage[] } => ({ images: [] }));

const looksOf = (productId: string, context: HandlerContext) =>
  tryOnsOf(context).images.filter((image) => image.productId === productId);

const wireImageOf = (image: TryOnImage) => ({ ...image, createdAtMs: BigInt(image.createdAtMs) });

/** What a shopping card looks up. Every product is like the showcase's presents. */
export const productLookupMethods = (sceneOf: (variant: string) => Scene): BackendMethods =>
  backendMethods('OrvoBotService', CardLookupsMethods, {
    searchOrvoBotSimilarProducts(request, context) {
      const product = productAt(request, context);
      if (!product) return { outcome: SearchOutcome.NOT_SEARCHABLE };
      const { card } = shoppingShowcase(sceneOf('many'));
      const products = card.products.filter(({ title }) => title !== product.title);
      return { outcome: SearchOutcome.FOUND, shoppingCardJson: JSON.stringify({ ...card, products }) };
    },
    lookupOrvoBotShoppingProduct(request, context) {
      const product = productAt(request, context);
      if (!product) return { outcome: LookupOutcome.NOT_FOUND };
      const about = 'Made to last, and mended by its maker for as long as you own it.';
      const reviewSummary = 'Buyers praise how well it is made. A few waited long for the parcel.';
      const full = withSizes(product);
      const variants = full.variants.slice(0, MOST_VARIANTS).map(fromAllShops);
      return {
        outcome: LookupOutcome.FOUND,
        shoppingProductJson: JSON.stringify({ about, reviewSummary, ...full, variants }),
        truncated: variants.length < full.variants.length,
      };
    },
    generateOrvoBotTryOnImage(request, context) {
      const productId = productAt(request, context)?.productId;
      if (productId === undefined) return { outcome: TryOnOutcome.NOT_FOUND };
      if (selfieOf(context).imageUrl === '') return { outcome: TryOnOutcome.NO_SELFIE };
      if (looksOf(productId, context).length >= MOST_LOOKS_OF_A_PRODUCT)
        return {
          outcome: request.supportsTryOnLimit ? TryOnOutcome.LIMIT_REACHED : TryOnOutcome.RATE_LIMITED,
        };
      const { picture, nowMs } = sceneOf('');
      const id = randomUUID();
      const image = {
        id,
        productId,
        variantOptions: request.variantOptions,
        imageUrl: picture('avatar', id),
        createdAtMs: Math.round(nowMs),
      };
      tryOnsOf(context).images.push(image);
      return { outcome: TryOnOutcome.GENERATED, image: wireImageOf(image) };
    },
    listOrvoBotTryOnImages: ({ productId }, context) => ({
      images: looksOf(productId, context).map(wireImageOf),
    }),
    deleteOrvoBotTryOnImage({ productId, id }, context) {
      const kept = tryOnsOf(context);
      kept.images = kept.images.filter((image) => image.productId !== productId || image.id !== id);
      return {};
    },
  });
