import type { Money } from '../../client/credits/prepaid.ts';
import { formatMoneyAmount } from '../formatMoney.ts';
import type { Translate } from '../texts/i18n.ts';
import { text } from './messages.ts';
import type { AmountIssue } from './validate.ts';

/** Leaves out a fraction of zero. */
export const shortAmount = (money: Money, locale: string): string =>
  formatMoneyAmount(money, locale, { trailingZeroDisplay: 'stripIfInteger' });

export function amountIssueText(
  issue: AmountIssue,
  t: Translate,
  locale: string,
  currencyCode: string,
): string {
  switch (issue.code) {
    case 'AMOUNT_FORMAT':
      return t(currencyCode === 'USD' ? text.enterDollars : text.enterAmount);
    case 'BELOW_MINIMUM':
      return t(text.belowMinimum, { amount: shortAmount(issue.limit, locale) });
    case 'ABOVE_MAXIMUM':
      return t(text.aboveMaximum, { amount: shortAmount(issue.limit, locale) });
    case 'CAP_BELOW_AMOUNT':
      return t(text.capBelowAmount);
    case 'THRESHOLD_NOT_BELOW_AMOUNT':
      return t(text.thresholdNotBelowAmount);
  }
}

/** The sign of a currency, and whether it stands before the number. */
export function currencyMarkOf(locale: string, currencyCode: string): { sign: string; isLeading: boolean } {
  const zero = new Intl.NumberFormat(locale).format(0);
  const money = { currencyCode, unitMicros: 0 };
  const [before = '', after = ''] = formatMoneyAmount(money, locale, { wholeUnits: 'trunc' })
    .replaceAll(/[\u200e\u200f]/g, '')
    .split(zero);
  const isLeading = before.trim() !== '';
  return { sign: (isLeading ? before : after).trim(), isLeading };
}
