import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from '@connectrpc/connect';
import type { Clock } from '../../foundation/clock.ts';
import { TEST_CARDS_KEY, testCardOfToken } from '../../foundation/model/payments/testCards.ts';
import type { PaymentMethods } from '../../proto/orvo_build_billing/payment_methods_pb.js';
import { keeperOf, type WalletPlace } from './walletRecord.ts';

interface Card {
  id: string;
  brand: string;
  last4: string;
  expYear: number;
  addedAtMs: number;
  /** Its bank refuses each purchase. */
  isDeclined?: boolean;
  billingAddress?: {
    regionCode: string;
    postalCode: string;
    administrativeAreaCode: string;
    addressLines: string[];
    locality: string;
  };
}

interface CardRecord {
  /** The first is the default. */
  cards: Card[];
  /** By the key of its request: the card that it brought, or "" while its owner is asked. */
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
        { id: 'card-novapay', brand: 'novapay', last4: '4242', ...since },
        { id: 'card-meridian', brand: 'meridian', last4: '0127', ...since, isDeclined: true },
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
    attachPaymentMethod({ token, idempotencyKey: key, billingAddress, makeDefault }, context) {
      const record = recordFor(context);
      const saved = record.cards.find(({ id }) => id === record.requests[key]);
      if (saved) return { result: { case: 'paymentMethod', value: wireCard(saved) } };
      const kind = testCardOfToken(token);
      if (!kind || kind === 'wrong-number')
        throw new ConnectError('This is no card that can be saved.', Code.InvalidArgument);
      if (kind === 'no-funds') return { result: { case: 'declineReason', value: DECLINED } };
      if (kind !== 'good' && record.requests[key] === undefined) {
        record.requests[key] = '';
        return { result: { case: 'clientSecret', value: token } };
      }
      const nowMs = clock.now();
      const card: Card = {
        id: `card-${key}`,
        brand: 'novapay',
        last4: String(5100 + Object.keys(record.requests).length),
        expYear: new Date(nowMs).getUTCFullYear() + 3,
        addedAtMs: Math.round(nowMs),
        ...(billingAddress && { billingAddress: plainAddress(billingAddress) }),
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
    getBillingInformation({ paymentMethodId }, context) {
      const card = recordFor(context).cards.find(({ id }) => id === paymentMethodId);
      return card?.billingAddress ? { billingAddress: card.billingAddress } : {};
    },
  };
}

/** Without what belongs to the message, so that it can be kept in a file. */
const plainAddress = ({
  regionCode,
  postalCode,
  administrativeAreaCode,
  addressLines,
  locality,
}: NonNullable<Card['billingAddress']>): NonNullable<Card['billingAddress']> => ({
  ...{ regionCode, postalCode, administrativeAreaCode, locality },
  addressLines: [...addressLines],
});
