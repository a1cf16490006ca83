import { type CSSProperties, type KeyboardEvent, type PointerEvent, useState } from 'react';
import { clamp } from '../../../../foundation/clamp.ts';
import { sumOf } from '../../../../foundation/sumOf.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { KitVisuallyHidden } from '../../../platform/overlays/announcer.tsx';
import { text } from './messages.ts';
import { amountText, type BreakdownChartRecord, type BreakdownSeries, shareTexts } from './breakdown.ts';
import { dayKeyOf, longDayLabel } from './utcDays.ts';
import './charts.css';

export interface BreakdownChartProps {
  chart: BreakdownChartRecord;
  label: string;
  /** Otherwise each series has a bar of its own. */
  isStacked: boolean;
  nowMs: number;
}

/** More would run into each other. */
const MOST_DAY_LABELS = 7;

const inkOf = ({ ink }: BreakdownSeries) => ({ '--ink': ink }) as CSSProperties;

/** What used how much, as a whole and by day. Time runs to the right in every language. */
export function BreakdownChart({ chart, label, isStacked, nowMs }: BreakdownChartProps) {
  const { locale } = useTexts();
  const { series, total, unit } = chart;
  const amount = (value: number) => amountText(unit, value, locale);
  const shares = shareTexts(chart, locale);
  return (
    <>
      <div className="tamb-usage-share" aria-hidden>
        {total > 0 &&
          series.map((one) => (
            <span key={one.id} style={{ ...inkOf(one), flexGrow: sumOf(one.amounts) }} data-series={one.id} />
          ))}
      </div>
      <ul className="tamb-usage-legend">
        {series.map((one, index) => (
          <li key={one.id} style={inkOf(one)}>
            <span title={one.label}>{one.label}</span>
            {shares[index]}
          </li>
        ))}
      </ul>
      <DayPlot {...{ chart, label, isStacked, nowMs, amount }} />
      <KitVisuallyHidden as="div">
        <DayTable {...{ chart, label, amount }} />
      </KitVisuallyHidden>
    </>
  );
}

interface PlotProps extends BreakdownChartProps {
  amount(value: number): string;
}

function DayPlot({ chart: { columns, series }, label, isStacked, nowMs, amount }: PlotProps) {
  const { locale } = useTexts();
  const [shown, setShown] = useState<number | null>(null);
  const last = columns.length - 1;
  const today = columns.findIndex(({ key }) => key === dayKeyOf(nowMs));
  const peak = Math.max(
    ...columns.map((_, column) => {
      const amounts = series.map(({ amounts: all }) => all[column] ?? 0);
      return isStacked ? sumOf(amounts) : Math.max(...amounts);
    }),
    0,
  );
  const labelEvery = Math.ceil(columns.length / MOST_DAY_LABELS);

  const point = ({ currentTarget, clientX }: PointerEvent<HTMLElement>) => {
    const { left, width } = currentTarget.getBoundingClientRect();
    setShown(clamp(Math.floor(((clientX - left) / width) * columns.length), 0, last));
  };
  const step = (event: KeyboardEvent) => {
    const from = shown ?? Math.max(0, today);
    const targets: Partial<Record<string, number>> = {
      ArrowLeft: from - 1,
      ArrowRight: from + 1,
      Home: 0,
      End: last,
    };
    const target = targets[event.key];
    if (target === undefined) return;
    event.preventDefault();
    setShown(clamp(target, 0, last));
  };
  const shownColumn = shown === null ? undefined : columns[shown];
  const valuesOf = (column: number) =>
    series.map(({ id, label: name, ink, amounts }) => ({
      id,
      name,
      ink,
      value: amount(amounts[column] ?? 0),
    }));

  return (
    <div
      className="tamb-usage-plot"
      dir="ltr"
      role="group"
      aria-label={label}
      tabIndex={0}
      data-stacked={isStacked || undefined}
      data-peak={peak > 0 ? amount(peak) : undefined}
      onPointerMove={point}
      onPointerDown={point}
      onPointerLeave={() => setShown(null)}
      onFocus={({ currentTarget }) => currentTarget.matches(':focus-visible') && setShown(Math.max(0, today))}
      onBlur={() => setShown(null)}
      onKeyDown={step}
    >
      {columns.map(({ key, label: day }, column) => (
        <div
          key={key}
          className="tamb-usage-day"
          data-today={column === today || undefined}
          data-shown={column === shown || undefined}
          aria-hidden
        >
          <span>
            {series.map(
              (one) =>
                (one.amounts[column] ?? 0) > 0 && (
                  <i
                    key={one.id}
                    style={{ ...inkOf(one), blockSize: `${((one.amounts[column] ?? 0) / peak) * 100}%` }}
                  />
                ),
            )}
          </span>
          <bdi>{column % labelEvery === 0 && day}</bdi>
        </div>
      ))}
      {shown !== null && shownColumn && (
        <div
          className="tamb-usage-tip"
          data-side={shown > last / 2 ? 'before' : 'after'}
          style={{ '--at': `${((shown + 0.5) / columns.length) * 100}%` } as CSSProperties}
          aria-hidden
        >
          <b>{longDayLabel(shownColumn.key, locale)}</b>
          {valuesOf(shown).map(({ id, name, ink, value }) => (
            <span key={id} style={{ '--ink': ink } as CSSProperties}>
              <bdi>{name}</bdi>
              <bdi>{value}</bdi>
            </span>
          ))}
        </div>
      )}
      <KitVisuallyHidden as="output">
        {shown !== null &&
          shownColumn &&
          [
            longDayLabel(shownColumn.key, locale),
            ...valuesOf(shown).map(({ name, value }) => `${name} ${value}`),
          ].join(', ')}
      </KitVisuallyHidden>
    </div>
  );
}

function DayTable({
  chart: { columns, series },
  label,
  amount,
}: Pick<PlotProps, 'chart' | 'label' | 'amount'>) {
  const { say, locale } = useTexts();
  return (
    <table>
      <caption>{label}</caption>
      <thead>
        <tr>
          <th scope="col">{say(text.day)}</th>
          {series.map((one) => (
            <th key={one.id} scope="col">
              {one.label}
            </th>
          ))}
          <th scope="col">{say(text.total)}</th>
        </tr>
      </thead>
      <tbody>
        {columns.map(({ key }, column) => (
          <tr key={key}>
            <th scope="row">{longDayLabel(key, locale)}</th>
            {series.map((one) => (
              <td key={one.id}>{amount(one.amounts[column] ?? 0)}</td>
            ))}
            <td>{amount(sumOf(series.map(({ amounts }) => amounts[column] ?? 0)))}</td>
          </tr>
        ))}
      </tbody>
    </table>
  );
}
