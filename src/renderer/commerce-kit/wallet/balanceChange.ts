import { timestampMs } from '@bufbuild/protobuf/wkt';
import type {
  Money,
  SavedPaymentMethod,
  TopUpOutcome,
  WalletHistoryItem,
} from '../../client/credits/prepaid.ts';
import {
  ChangeOrigin,
  ChangeStatus,
  type BalanceChange,
  type PaymentMethod,
} from '../../../proto/orvo_build_billing/prepaid_pb.js';
import type { Cent } from '../../../proto/prod_charger/types_pb.js';
import { CommerceBusinessError } from '../businessError.ts';
import { moneyFromMinorUnits, moneyToMinorUnits } from '../money.ts';

/** The service names no currency with its amounts. */
export const WALLET_CURRENCY = 'USD';

export const moneyOfCent = (cent: Pick<Cent, 'val'> | undefined): Money =>
  moneyFromMinorUnits(Number(cent?.val ?? 0n), WALLET_CURRENCY);

/** Refuses what the service can't hold, so that nobody pays another amount than the one on the screen. */
export function centOfMoney(money: Money): { val: bigint } {
  const cents = moneyToMinorUnits(money);
  if (
    money.currencyCode !== WALLET_CURRENCY ||
    moneyFromMinorUnits(cents, WALLET_CURRENCY).unitMicros !== money.unitMicros
  )
    throw new CommerceBusinessError('INVALID_ARGUMENT', 'the wallet holds whole cents of its own currency', {
      retriable: false,
    });
  return { val: BigInt(cents) };
}

const origins: Readonly<Record<ChangeOrigin, string>> = {
  [ChangeOrigin.UNSPECIFIED]: 'other',
  [ChangeOrigin.PURCHASE]: 'purchase',
  [ChangeOrigin.AUTO_PURCHASE]: 'auto-purchase',
  [ChangeOrigin.USAGE]: 'usage',
  [ChangeOrigin.GRANT]: 'grant',
  [ChangeOrigin.EXPIRY]: 'expiry',
};

const statuses: Readonly<Partial<Record<ChangeStatus, WalletHistoryItem['status']>>> = {
  [ChangeStatus.SUCCEEDED]: 'succeeded',
  [ChangeStatus.PENDING]: 'pending',
  [ChangeStatus.FAILED_CHARGE]: 'failed',
  [ChangeStatus.FAILED_INVOICE]: 'failed',
};

export function historyRowOf(change: BalanceChange): WalletHistoryItem {
  const { originCode, invoiceId, invoiceReference, invoiceUrl, createdAt: created } = change;
  const { unitMicros } = moneyOfCent(change.amount);
  const createdAt = created ? timestampMs(created) : 0;
  const kind = origins[change.origin] ?? 'other';
  const status = statuses[change.status];
  return {
    id: [invoiceId || invoiceReference, originCode, createdAt, unitMicros].join(':'),
    kind,
    amount: { currencyCode: WALLET_CURRENCY, unitMicros: 0 - unitMicros },
    createdAt,
    ...(status && { status }),
    ...(invoiceId && (kind === 'purchase' || kind === 'auto-purchase') && { invoiceId }),
    ...(invoiceUrl && { invoiceUrl }),
  };
}

/** What became of a purchase, as far as the service knows. */
export function topUpOutcomeOf(change: BalanceChange | undefined, requested: Money): TopUpOutcome {
  const row = change && historyRowOf(change);
  const amount = change?.amount && row ? row.amount : requested;
  switch (change?.status) {
    case ChangeStatus.SUCCEEDED:
      return { kind: 'succeeded', amount };
    case ChangeStatus.PENDING: {
      const reference = change.invoiceReference || change.invoiceId || (row?.id ?? '');
      return { kind: 'processing', amount, reference };
    }
    case ChangeStatus.FAILED_CHARGE:
      return { kind: 'failed', amount, code: 'CHARGE_FAILED', retriable: true };
    case ChangeStatus.FAILED_INVOICE:
      return { kind: 'failed', amount, code: 'INVOICE_GENERATION_FAILED', retriable: true };
    default:
      throw new CommerceBusinessError(
        'UNKNOWN_TOP_UP_STATUS',
        'The server answered with a top-up status this adapter does not know',
        { retriable: true },
      );
  }
}

export function paymentMethodOf(method: PaymentMethod, position: number): SavedPaymentMethod {
  const { paymentMethodId, paymentType, card, addedAt } = method;
  return {
    paymentMethodId,
    paymentType,
    isDefault: position === 0,
    ...(card?.last4 && {
      displayBrand: card.brand,
      last4: card.last4,
      ...(card.expMonth > 0n &&
        card.expYear > 0n && { expMonth: Number(card.expMonth), expYear: Number(card.expYear) }),
    }),
    ...(addedAt && { addedAt: timestampMs(addedAt) }),
  };
}
