import { readStoredShoppingCard } from '../../../../card-formats/shopping/shopping.ts';
import { ShoppingCardReader } from '../../../../card-formats/shopping/shoppingCardReader.ts';
import type {
  ProductLookupAnswer,
  SimilarProductsAnswer,
  TryOnRefusal,
} from '../../../../contracts/coordinator/cardLookups.ts';
import { orvoBotTryOnImageOf } from '../../../../contracts/host/tryOnImage.ts';
import { parseJsonOrUndefined } from '../../../../foundation/validate/json.ts';
import {
  OrvoBotShoppingProductLookupOutcome as LookupOutcome,
  OrvoBotSimilarProductsSearchOutcome as SearchOutcome,
  OrvoBotTryOnImageOutcome as TryOnOutcome,
} from '../../../../proto/duzaziru/v1/card_lookups_pb.js';
import { botClient } from '../../clients/botClient.ts';
import { checkedRequests } from './checkedRequests.ts';
import { LookupService } from './lookupService.ts';

const TRY_ON_TIMEOUT_MS = 120_000;

const SEARCH_REFUSALS: Record<number, Exclude<SimilarProductsAnswer['status'], 'found'>> = {
  [SearchOutcome.EMPTY]: 'empty',
  [SearchOutcome.UNAVAILABLE]: 'unavailable',
  [SearchOutcome.RATE_LIMITED]: 'rate_limited',
  [SearchOutcome.NOT_SEARCHABLE]: 'not_searchable',
};
const LOOKUP_REFUSALS: Record<number, Exclude<ProductLookupAnswer['status'], 'found'>> = {
  [LookupOutcome.NOT_FOUND]: 'not_found',
  [LookupOutcome.UNAVAILABLE]: 'unavailable',
  [LookupOutcome.RATE_LIMITED]: 'rate_limited',
};
const TRY_ON_REFUSALS: Record<number, TryOnRefusal> = {
  [TryOnOutcome.NOT_FOUND]: 'not_found',
  [TryOnOutcome.NO_SELFIE]: 'no_selfie',
  [TryOnOutcome.UNAVAILABLE]: 'unavailable',
  [TryOnOutcome.RATE_LIMITED]: 'rate_limited',
  [TryOnOutcome.CONTENT_BLOCKED]: 'content_blocked',
  [TryOnOutcome.LIMIT_REACHED]: 'limit_reached',
};

/** What a shopping card looks up after it was sent. */
export const productActions = checkedRequests({
  async searchSimilarProducts(request, { access }) {
    const { service, callOptions } = botClient(LookupService, { access });
    const { outcome, shoppingCardJson } = await service().searchOrvoBotSimilarProducts(request, callOptions);
    if (outcome !== SearchOutcome.FOUND) return { status: SEARCH_REFUSALS[outcome] ?? 'failed' };
    const card = readStoredShoppingCard(parseJsonOrUndefined(shoppingCardJson));
    return card ? { status: 'found', card } : { status: 'failed' };
  },
  async lookUpShoppingProduct(request, { access }) {
    const { service, callOptions } = botClient(LookupService, { access });
    const { outcome, shoppingProductJson, truncated } = await service().lookupOrvoBotShoppingProduct(
      request,
      callOptions,
    );
    if (outcome !== LookupOutcome.FOUND) return { status: LOOKUP_REFUSALS[outcome] ?? 'failed' };
    const reader = new ShoppingCardReader({ strict: false, alternatives: true });
    const product = reader.product('product', parseJsonOrUndefined(shoppingProductJson));
    return product ? { status: 'found', product, truncated } : { status: 'failed' };
  },
  async generateTryOnImage(look, { access }) {
    const { service, callOptions } = botClient(LookupService, { access }, TRY_ON_TIMEOUT_MS);
    const { outcome, image } = await service().generateOrvoBotTryOnImage(
      { ...look, supportsTryOnLimit: true },
      callOptions,
    );
    if (outcome !== TryOnOutcome.GENERATED) return { status: TRY_ON_REFUSALS[outcome] ?? 'failed' };
    return image ? { status: 'generated', image: orvoBotTryOnImageOf(image) } : { status: 'failed' };
  },
});
