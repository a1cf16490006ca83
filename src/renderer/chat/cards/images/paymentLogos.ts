import type { CardBrand } from '../../../../foundation/model/payments/paymentCard.ts';
import { svgAddressOf } from './svgAddress.ts';

const NETWORKS = new Map<string, CardBrand>([
  ['amex', 'amex'],
  ['american express', 'amex'],
  ['visa', 'visa'],
  ['mastercard', 'mastercard'],
  ['discover', 'discover'],
]);

export const paymentNetworkOf = (name: string): CardBrand | null =>
  NETWORKS.get(name.trim().toLowerCase()) ?? null;

const plate = (fill: string, ink: string, letters: string) =>
  svgAddressOf(
    24,
    16,
    `<rect width="24" height="16" rx="3" fill="${fill}"/><text x="12" y="10.5" fill="${ink}" font-family="sans-serif" font-size="7" font-weight="700" text-anchor="middle" textLength="${Math.min(18, letters.length * 6)}" lengthAdjust="spacingAndGlyphs">${letters}</text>`,
  );

/** For light surfaces. Plain plates with letters, since the networks' own artwork needs their licence. */
export const paymentNetworkLogos: Record<CardBrand, string> = {
  amex: plate('#2a74c7', '#fff', 'AMEX'),
  visa: plate('#22307c', '#fff', 'VISA'),
  mastercard: plate('#c9452b', '#fff', 'MC'),
  discover: plate('#c2621a', '#fff', 'DISC'),
};

/** For dark surfaces, on which navy would vanish. */
export const paymentNetworkLogosAlt: Record<CardBrand, string> = {
  ...paymentNetworkLogos,
  visa: plate('#eef0fa', '#22307c', 'VISA'),
};
