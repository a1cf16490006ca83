import { isNonEmptyText, isTextUpTo } from '../../foundation/validate/bounded.ts';
import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';
import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import type { CommerceMoney } from '../money/money.ts';
import { PurchaseCardReader } from './purchaseCardReader.ts';
import { PURCHASE_LIMITS as limits } from './purchaseLimits.ts';

export const WALLET_METHODS = ['zell_money', 'stripe_link', 'shop_pay'] as const;

export type PurchasePayment =
  | { method: 'none' }
  | { method: (typeof WALLET_METHODS)[number] }
  | { method: 'vault_card'; brand: string; last4: string; cardId?: string }
  | { method: 'link'; brand: string; last4: string };

const isFilledUpTo = (value: unknown, max: number): value is string => isTextUpTo(value, max) && value !== '';

export function readPurchasePayment(value: unknown): PurchasePayment | undefined {
  if (!isUnknownRecord(value)) return undefined;
  const { method, brand, last4, cardId } = value;
  if (method === 'none' || isOneOf(WALLET_METHODS, method)) return { method };
  if (!isNonEmptyText(brand) || !isNonEmptyText(last4)) return undefined;
  if (method === 'link') return { method, brand, last4 };
  if (method !== 'vault_card') return undefined;
  return { method, brand, last4, ...(isFilledUpTo(cardId, limits.chars.card) && { cardId }) };
}

export interface BulkPayment {
  payee: string;
  memo?: string;
  amount: CommerceMoney;
  site: string;
}

/** All or none: the user would otherwise approve a payment that isn't shown. */
export function readBulkPayments(value: unknown, currency: string): BulkPayment[] | undefined {
  if (!Array.isArray(value) || value.length < 2 || value.length > limits.bulkPayments) return undefined;
  const reader = new PurchaseCardReader({ strict: false });
  const payments = reader.list('bulkPayments', value, 2, (label, entry): BulkPayment | undefined => {
    const given = reader.record(label, entry);
    if (!given) return undefined;
    const payee = reader.text(`${label}.payee`, given.payee, limits.chars.title, 'required');
    const memo = reader.text(`${label}.memo`, given.memo, limits.chars.memo, 'optional');
    const amount = reader.money(`${label}.amount`, given.amount);
    const { site } = given;
    if (!payee || amount?.currency !== currency || amount.amount <= 0) return undefined;
    return isFilledUpTo(site, limits.chars.url) ? withoutAbsent({ payee, memo, amount, site }) : undefined;
  });
  return payments?.length === value.length && reader.errors.length === 0 ? payments : undefined;
}
