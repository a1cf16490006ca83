import { type Checked, record, wordsUpTo } from '../checks/checks.ts';
import type { CommerceMoney } from '../money/money.ts';
import { PURCHASE_LIMITS } from './purchaseLimits.ts';

export const CHARGE_KINDS = ['shipping', 'tax', 'fee', 'tip', 'discount', 'other'] as const;
export const PROMO_OUTCOMES = ['applied', 'none_worked'] as const;

export interface OrderItem {
  title: string;
  detail?: string;
  quantity?: number;
  amount: CommerceMoney;
  imageUrl?: string;
}

export interface OrderCharge {
  kind: (typeof CHARGE_KINDS)[number];
  label: string;
  detail?: string;
  /** Negative only for a discount. */
  amount: CommerceMoney;
}

const { shipName, address } = PURCHASE_LIMITS.chars;
export const offeredShipTo = record({ name: wordsUpTo(shipName), address: wordsUpTo(address) });
export type ShipTo = Checked<typeof offeredShipTo>;

export interface OrderFlight {
  flightNumber: string;
  origin: string;
  destination: string;
  departsAt: string;
  arrivesAt: string;
  durationMinutes: number;
  operatedBy?: string;
}

export interface OrderContact {
  email: string;
  phone: string;
}

export type OrderPromo = { note?: string } & (
  | { outcome: 'none_worked' }
  | { outcome: 'applied'; saved: CommerceMoney; code?: string }
);

export interface OrderGift {
  recipientName: string;
  message?: string;
  giftReceipt: boolean;
  deliverBy?: string;
  arrivesBy?: string;
}

export const shipToText = ({ name, address }: ShipTo): string => `${name}, ${address}`.replace(/\s+/g, ' ');

/** The name ends at the first comma. */
export function splitShipTo(line: string): ShipTo | undefined {
  const [before = '', ...after] = line.split(',');
  const [name, address] = [before.trim(), after.join(',').trim()];
  return name && address ? { name, address } : undefined;
}
