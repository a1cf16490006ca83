import type { TravelMoney } from '../../../../card-formats/money/money.ts';
import { formatMoneyText } from '../../../../card-formats/money/moneyText.ts';

export const priceText = (money: TravelMoney, locale: string): string =>
  formatMoneyText(money, locale, { trailingZeros: 'stripIfInteger' });

/** A name from outside keeps its own direction within a sentence. */
export const bidiIsolated = (name: string): string => `\u2068${name}\u2069`;

/** Absent parts are left out. */
export const joinWithDots = (...parts: (string | false | undefined)[]): string =>
  parts.filter(Boolean).join(' · ');
