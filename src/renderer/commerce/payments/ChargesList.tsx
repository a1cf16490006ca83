import type { ReactNode } from 'react';
import type { CommerceMoney, TravelMoney } from '../../../card-formats/money/money.ts';
import { formatMoneyText } from '../../../card-formats/money/moneyText.ts';
import type { Order } from '../../../card-formats/orders/order.ts';
import type { OrderCharge } from '../../../card-formats/orders/orderLines.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { KitVisuallyHidden } from '../../platform/overlays/announcer.tsx';
import { text } from './messages.ts';
import './payments.css';

/** An amount, and what it was before the price changed. */
function PriceChangedAmount({ amount, replaced }: { amount: string; replaced?: string | undefined }) {
  const say = useTranslate();
  if (!replaced) return amount;
  return (
    <>
      <KitVisuallyHidden>{say(text.replacedPrice, { replaced })}</KitVisuallyHidden>
      <s aria-hidden>{replaced}</s> {amount}
    </>
  );
}

interface DetailLine {
  label: ReactNode;
  value: ReactNode;
}

/** Rows of a label and a value, the last of them strong. */
export const DetailLines = ({
  lines,
  hasTotal = false,
}: {
  lines: readonly DetailLine[];
  hasTotal?: boolean;
}) => (
  <dl className="tamb-checkout__lines" data-has-total={hasTotal || undefined}>
    {lines.map(({ label, value }, index) => (
      <div key={index}>
        <KitText as="dt" color="secondary">
          {label}
        </KitText>
        <KitText as="dd" numeric>
          {value}
        </KitText>
      </div>
    ))}
  </dl>
);

type PriceLine = Pick<OrderCharge, 'label' | 'detail' | 'amount'>;

/** The items of a trip are parts of its price, not products. */
export const priceLinesOf = ({
  items,
  charges,
  flights,
  stay,
}: Pick<Order, 'items' | 'charges' | 'flights' | 'stay'>): PriceLine[] => [
  ...(flights || stay
    ? items.map(({ title, quantity = 1, detail, amount }) => ({
        label: quantity > 1 ? `${quantity} × ${title}` : title,
        detail,
        amount,
      }))
    : []),
  ...charges,
];

interface ChargesListProps {
  charges: readonly PriceLine[];
  total: CommerceMoney | TravelMoney;
  earlierTotal?: TravelMoney | undefined;
}

export function ChargesList({ charges, total, earlierTotal }: ChargesListProps) {
  const { say, locale } = useTexts();
  const amount = formatMoneyText(total, locale);
  const replaced = earlierTotal && formatMoneyText(earlierTotal, locale);
  return (
    <DetailLines
      hasTotal
      lines={[
        ...chargeLinesOf(charges, locale),
        { label: say(text.total), value: <PriceChangedAmount {...{ amount, replaced }} /> },
      ]}
    />
  );
}

export const chargeLinesOf = (charges: readonly PriceLine[], locale: string): DetailLine[] =>
  charges.map(({ label, detail, amount }) => ({
    label: <bdi>{visibleLineOf([label, detail].filter(Boolean).join(' · '))}</bdi>,
    value: formatMoneyText(amount, locale),
  }));
