import {
  choice,
  flag,
  nonEmptyText,
  text,
  textMatching,
} from '../../../foundation/validate/namedValidators.ts';
import { rpcObject, rpcOptional, rpcRecord } from '../../../foundation/validate/rpcValidator.ts';
import type {
  CheckoutLinkAnswer,
  ProductLookupAnswer,
  SimilarProductsAnswer,
  TryOnAnswer,
} from '../cardLookups.ts';
import { cardPosition, entry, sessionId } from '../entryArgs.ts';
import { forPerson, withoutDemand } from '../methodDeclaration.ts';
import type { PaymentMethodsAnswer, SpendApprovalStart, VirtualCardAnswer } from '../virtualCards.ts';
import { slowCardAnswerOptions } from './requests.ts';

const product = {
  ...entry,
  cardIndex: cardPosition('card index'),
  productIndex: cardPosition('product index'),
  sessionId,
};
const instruction = textMatching('try-on instruction', (value) => value.trim() !== '' && value.length <= 500);

export const commerceMethods = {
  resolveVirtualCardApproval: forPerson<VirtualCardAnswer>(slowCardAnswerOptions).args({
    ...entry,
    requestId: nonEmptyText,
    resolution: choice('approved', 'denied'),
    paymentMethodId: rpcOptional(nonEmptyText),
    attestation: rpcOptional(rpcObject({ challengeId: nonEmptyText })),
    networkId: rpcOptional(nonEmptyText),
    payAnotherWay: rpcOptional(flag),
  }),
  listVirtualCardPaymentMethods: withoutDemand<PaymentMethodsAnswer>({
    servedBy: 'backend',
    withoutBackend: { answer: { status: 'unavailable' } },
  }).noArgs,
  beginSpendApproval: withoutDemand<SpendApprovalStart>({
    withoutBackend: { answer: { status: 'not_required' } },
  }).args({ ...entry, requestId: nonEmptyText, paymentMethodId: rpcOptional(nonEmptyText) }),
  searchSimilarProducts: withoutDemand<SimilarProductsAnswer>({
    withoutBackend: { answer: { status: 'not_searchable' } },
  }).args(product),
  lookUpShoppingProduct: withoutDemand<ProductLookupAnswer>({
    withoutBackend: { answer: { status: 'unavailable' } },
  }).args(product),
  generateTryOnImage: withoutDemand<TryOnAnswer>({
    withoutBackend: { answer: { status: 'unavailable' } },
  }).args({
    ...product,
    variantOptions: rpcRecord(text),
    fromTryOnImageId: rpcOptional(text),
    instruction: rpcOptional(instruction),
  }),
  resolveAirlineCheckoutLink: withoutDemand<CheckoutLinkAnswer>({
    withoutBackend: { answer: { status: 'not_resolvable' } },
  }).args({
    ...entry,
    cardIndex: cardPosition('card index'),
    offerId: text,
    sessionId,
  }),
};
