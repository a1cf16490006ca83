import { isNonEmptyText } from '../../foundation/validate/bounded.ts';
import { exactly, listOf, numberIn, type ReadBy, readerOf, record, satisfying } from '../checks/checks.ts';
import { currencyCode } from '../money/money.ts';

const text = satisfying(isNonEmptyText);

/** Products as the notes on a message list them: one line each, without pictures or variants. */
export const readShoppingSummary = readerOf({
  kind: exactly('shopping'),
  lines: listOf(
    record({
      title: text,
      url: text,
      seller: text,
      price: record({ amount: numberIn(0), currency: currencyCode }),
    }),
    0,
    Infinity,
  ),
});
export type ShoppingSummary = ReadBy<typeof readShoppingSummary>;
