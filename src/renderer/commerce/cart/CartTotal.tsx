import { formatMoneyText } from '../../../card-formats/money/moneyText.ts';
import type { CartLine } from '../../../contracts/host/cartItem.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import './cartStage.css';
import { text } from './messages.ts';

/** What the lines cost together, a sum for each currency. */
export function CartTotal({ lines }: { lines: readonly CartLine[] }) {
  const { say, locale } = useTexts();
  return (
    <dl className="tamb-cart__total">
      <KitText as="dt" level="heading3">
        {say(text.total)}
      </KitText>
      <KitText as="dd" level="heading3" numeric>
        {totalsOf(lines, locale)}
      </KitText>
    </dl>
  );
}

function totalsOf(lines: readonly CartLine[], locale: string): string {
  const totals = new Map<string, number>();
  for (const { item, quantity } of lines) {
    const { priceCurrency: currency, priceAmountCents } = item;
    totals.set(currency, (totals.get(currency) ?? 0) + priceAmountCents * quantity);
  }
  return Array.from(totals, ([currency, minor]) => formatMoneyText({ minor, currency }, locale)).join(' + ');
}
