import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import './cardParts.css';

export interface PriceRow {
  label: string;
  amount: string;
}

export interface PriceBreakdownProps {
  breakdown: { rows: readonly PriceRow[]; total: PriceRow; note: string };
  showRows: boolean;
}

export const PriceBreakdown = ({ breakdown: { rows, total, note }, showRows }: PriceBreakdownProps) => (
  <div className="tamb-price-breakdown">
    {showRows && (
      <dl>
        {rows.map((row, index) => (
          <PriceBreakdownRow key={`${index}/${row.label}`} row={row} />
        ))}
        <PriceBreakdownRow row={total} isTotal />
      </dl>
    )}
    <KitText as="p" level="body2" color="tertiary">
      {note}
    </KitText>
  </div>
);

export function PriceBreakdownRow({ row, isTotal = false }: { row: PriceRow; isTotal?: boolean }) {
  const look = isTotal ? ({ weight: 'semibold' } as const) : ({ color: 'secondary' } as const);
  return (
    <div className="tamb-price-breakdown__row" data-total={isTotal || undefined}>
      <KitText as="dt" truncate {...look}>
        <bdi>{row.label}</bdi>
      </KitText>
      <KitText as="dd" numeric {...look}>
        {row.amount}
      </KitText>
    </div>
  );
}
