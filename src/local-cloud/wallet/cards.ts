import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from '@connectrpc/connect';
import type { Clock } from '../../foundation/clock.ts';
import {
  setupSecretOf,
  TEST_CARDS_KEY,
  type TestCard,
  testCardOfToken,
} from '../../foundation/model/payments/testCards.ts';
import type {
  BillingInformation,
  PaymentMethods,
} from '../../proto/orvo_build_billing/payment_methods_pb.js';
import { suggestedAddresses } from './addresses.ts';
import { refusal } from './refusal.ts';
import { keeperOf, type WalletPlace } from './walletRecord.ts';

interface Card {
  id: string;
  brand: string;
  last4: string;
  expYear: number;
  addedAtMs: number;
  /** What becomes of a purchase with it. */
  kind: TestCard;
  billing?: Billing;
}

/** Plain billing data, without the wire message's own fields, so that it can be kept in a file. */
interface Billing {
  billingName?: string;
  billingEmail?: string;
  billingAddress?: {
    regionCode: string;
    postalCode: string;
    administrativeAreaCode: string;
    addressLines: string[];
    locality: string;
  };
  taxId?: { type: string; value: string };
}

interface CardRecord {
  /** The first is the default. */
  cards: Card[];
  /** The card that each request added, by the request's key; "" while the card's owner is asked. */
  requests: Record<string, string>;
}

const DAY_MS = 86_400_000;
const DECLINED = 'INSUFFICIENT_FUNDS';

function recordOf(place: WalletPlace, nowMs: number): CardRecord {
  const since = { expYear: new Date(nowMs).getUTCFullYear() + 2, addedAtMs: Math.round(nowMs - DAY_MS) };
  return keeperOf(place).keep<CardRecord>(
    place.teamId === undefined ? 'cards' : `cards of team ${place.teamId}`,
    () => ({
      cards: [
        { id: 'card-novapay', brand: 'novapay', last4: '4242', kind: 'good', ...since },
        { id: 'card-meridian', brand: 'meridian', last4: '0127', kind: 'no-funds', ...since },
      ],
      requests: {},
    }),
  );
}

export const cardsOf = (place: WalletPlace, nowMs: number): readonly Card[] => recordOf(place, nowMs).cards;

export const wireCard = ({ id, brand, last4, expYear, addedAtMs }: Card) => ({
  paymentMethodId: id,
  paymentType: 'card',
  card: { brand, last4, expMonth: 9n, expYear: BigInt(expYear) },
  addedAt: timestampFromMs(addedAtMs),
});

/** The partner's calls about cards. It takes none but test cards. */
export function cardCalls({
  clock,
  placeOf,
}: {
  clock: Clock;
  placeOf(context: HandlerContext): WalletPlace;
}): ServiceImpl<typeof PaymentMethods> {
  const recordFor = (context: HandlerContext) => recordOf(placeOf(context), clock.now());
  const take = (record: CardRecord, id: string): Card => {
    const card = record.cards.find((one) => one.id === id);
    if (!card) throw new ConnectError('There is no such card.', Code.FailedPrecondition);
    record.cards = record.cards.filter((one) => one !== card);
    return card;
  };
  return {
    getCardEntry: () => ({ publishableKey: TEST_CARDS_KEY }),
    attachPaymentMethod({ token, idempotencyKey: key, makeDefault, ...billing }, context) {
      const record = recordFor(context);
      const saved = record.cards.find(({ id }) => id === record.requests[key]);
      if (saved) return { result: { case: 'paymentMethod', value: wireCard(saved) } };
      const kind = testCardOfToken(token);
      if (!kind || kind === 'wrong-number')
        throw new ConnectError('This card can’t be saved.', Code.InvalidArgument);
      if (kind === 'no-funds') return { result: { case: 'declineReason', value: DECLINED } };
      const details = billingOf(billing);
      if ((kind === 'asks-owner' || kind === 'owner-refuses') && record.requests[key] === undefined) {
        record.requests[key] = '';
        return { result: { case: 'clientSecret', value: setupSecretOf(token) } };
      }
      const nowMs = clock.now();
      const card: Card = {
        id: `card-${key}`,
        brand: 'novapay',
        last4: String(5100 + Object.keys(record.requests).length),
        expYear: new Date(nowMs).getUTCFullYear() + 3,
        addedAtMs: Math.round(nowMs),
        kind,
        billing: details,
      };
      record.requests[key] = card.id;
      record.cards = makeDefault ? [card, ...record.cards] : [...record.cards, card];
      return { result: { case: 'paymentMethod', value: wireCard(card) } };
    },
    setDefaultPaymentMethod({ paymentMethodId }, context) {
      const record = recordFor(context);
      const card = take(record, paymentMethodId);
      record.cards = [card, ...record.cards];
      return {};
    },
    removePaymentMethod({ paymentMethodId }, context) {
      take(recordFor(context), paymentMethodId);
      return {};
    },
    getBillingInformation: ({ paymentMethodId }, context) =>
      recordFor(context).cards.find(({ id }) => id === paymentMethodId)?.billing ?? {},
    setBillingInformation({ paymentMethodId, information }, context) {
      const card = recordFor(context).cards.find(({ id }) => id === paymentMethodId);
      if (!card) throw new ConnectError('There is no such card.', Code.FailedPrecondition);
      card.billing = { ...card.billing, ...billingOf(information ?? {}) };
      return {};
    },
    searchAddresses: ({ query, regionCode }) => ({ suggestions: suggestedAddresses(query, regionCode) }),
  };
}

/** What a request says of the payer. A tax id begins with two letters, and goes on with digits. */
function billingOf(given: Partial<Omit<BillingInformation, '$typeName'>>): Billing {
  const { billingName, billingEmail, billingAddress, taxId } = given;
  if (taxId && !/^[A-Z]{2}\d{5,}$/i.test(taxId.value))
    throw refusal('TAX_ID_INVALID', 'This tax ID does not exist.');
  return {
    ...(billingName && { billingName }),
    ...(billingEmail && { billingEmail }),
    ...(billingAddress && {
      billingAddress: {
        regionCode: billingAddress.regionCode,
        postalCode: billingAddress.postalCode,
        administrativeAreaCode: billingAddress.administrativeAreaCode,
        addressLines: [...billingAddress.addressLines],
        locality: billingAddress.locality,
      },
    }),
    ...(taxId && { taxId: { type: taxId.type, value: taxId.value } }),
  };
}
