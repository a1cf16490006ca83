import { minorDigitsOf } from '../../card-formats/money/money.ts';
import type { Money } from '../client/credits/prepaid.ts';

const MICROS = 1_000_000;
const MICRO_DIGITS = 6;

const microsOfMinorUnit = (currencyCode: string) => 10 ** (MICRO_DIGITS - minorDigitsOf(currencyCode));

export const moneyFromUnits = (units: number, currencyCode: string): Money => ({
  currencyCode,
  unitMicros: Math.round(units * MICROS),
});

export const moneyFromMinorUnits = (minorUnits: number, currencyCode: string): Money => ({
  currencyCode,
  unitMicros: minorUnits * microsOfMinorUnit(currencyCode),
});

/** Half a unit is rounded away from zero. */
export function moneyToMinorUnits({ unitMicros, currencyCode }: Money): number {
  const units = Math.round(Math.abs(unitMicros) / microsOfMinorUnit(currencyCode));
  return unitMicros < 0 && units > 0 ? -units : units;
}

export const moneyEqual = (a: Money, b: Money): boolean =>
  a.currencyCode === b.currencyCode && a.unitMicros === b.unitMicros;

export const isSameOrNone = (a: Money | null, b: Money | null): boolean =>
  a && b ? moneyEqual(a, b) : a === b;

export const moneySum = (a: Money, b: Money): Money => ({ ...a, unitMicros: a.unitMicros + b.unitMicros });

/**
 * Reads an amount as the fields hold it: digits, with "." before the fraction. Undefined if the fraction has more
 * digits than the currency, since another amount than the typed one would be charged.
 */
export function moneyFromCanonicalText(text: string, currencyCode: string): Money | undefined {
  const [, whole = '', fraction = ''] = /^(\d*)(?:\.(\d*))?$/.exec(text) ?? [];
  if (whole + fraction === '' || fraction.length > minorDigitsOf(currencyCode)) return undefined;
  const unitMicros = Number(whole + fraction.padEnd(MICRO_DIGITS, '0'));
  return Number.isSafeInteger(unitMicros) ? { currencyCode, unitMicros } : undefined;
}

/** Whole amounts have no fraction, others all of the currency's digits. */
export function canonicalTextOfMoney(money: Money): string {
  const digits = minorDigitsOf(money.currencyCode);
  const minorUnits = moneyToMinorUnits(money);
  const text = String(Math.abs(minorUnits)).padStart(digits + 1, '0');
  const [whole, fraction] = [text.slice(0, text.length - digits), text.slice(text.length - digits)];
  return (minorUnits < 0 ? '-' : '') + whole + (Number(fraction) === 0 ? '' : `.${fraction}`);
}
