import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { clamp } from '../../../../foundation/clamp.ts';
import { dismissOnOutsideInteraction } from '../../../platform/app-kit/info-pane/dismissOutside.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { dayText } from './formats.ts';

/** The drawing's own units. `analytics.css` sets its height on the page. */
const VIEW_WIDTH = 100;
const VIEW_HEIGHT = 100;

interface DayChartProps {
  kind: 'bars' | 'line';
  label: string;
  days: readonly string[];
  axisDayIndexes: readonly number[];
  values: readonly number[];
  format(value: number): string;
  describe(value: number): string;
}

/** A value for each day. Time runs to the right in every language. */
export function DayChart({ kind, label, days, axisDayIndexes, values, format, describe }: DayChartProps) {
  const { locale } = useTexts();
  const plot = useRef<HTMLDivElement>(null);
  const [pointed, setPointed] = useState<number | null>(null);
  const isPointed = pointed !== null;
  useEffect(() => {
    if (isPointed && plot.current) return dismissOnOutsideInteraction(plot.current, () => setPointed(null));
  }, [isPointed]);

  const max = Math.max(1, ...values);
  const slot = values.length === 0 ? 0 : VIEW_WIDTH / values.length;
  const heightOf = (value: number) => (value / max) * VIEW_HEIGHT;
  const middleOf = (index: number) => (index + 0.5) * slot;
  const points = values
    .map((value, index) => `${middleOf(index)},${VIEW_HEIGHT - heightOf(value)}`)
    .join(' ');
  const point = ({ currentTarget, clientX }: PointerEvent<HTMLElement>) => {
    const { left, width } = currentTarget.getBoundingClientRect();
    setPointed(clamp(Math.floor(((clientX - left) / width) * values.length), 0, values.length - 1));
  };
  const [pointedDay, pointedValue] = [days[pointed ?? -1], values[pointed ?? -1]];

  return (
    <div className="tamb-day-chart" dir="ltr">
      <bdi aria-hidden>{format(max)}</bdi>
      <div
        ref={plot}
        className="tamb-day-chart__plot"
        onPointerMove={point}
        onPointerDown={point}
        onPointerLeave={({ pointerType }) => pointerType === 'mouse' && setPointed(null)}
      >
        <svg
          role="img"
          aria-label={label}
          viewBox={`0 0 ${VIEW_WIDTH} ${VIEW_HEIGHT}`}
          preserveAspectRatio="none"
        >
          <path
            className="tamb-day-chart__guide"
            d={`M0 0H${VIEW_WIDTH}M0 ${VIEW_HEIGHT / 2}H${VIEW_WIDTH}M0 ${VIEW_HEIGHT}H${VIEW_WIDTH}`}
          />
          {kind === 'line' ? (
            <>
              <polygon
                points={`${middleOf(0)},${VIEW_HEIGHT} ${points} ${middleOf(values.length - 1)},${VIEW_HEIGHT}`}
              />
              <polyline points={points} />
              {isPointed && (
                <path className="tamb-day-chart__guide" d={`M${middleOf(pointed)} 0V${VIEW_HEIGHT}`} />
              )}
            </>
          ) : (
            values.map((value, index) => (
              <rect
                key={days[index]}
                x={(index + 0.15) * slot}
                y={VIEW_HEIGHT - heightOf(value)}
                width={0.7 * slot}
                height={heightOf(value)}
                opacity={isPointed && index !== pointed ? 0.45 : 1}
              />
            ))
          )}
        </svg>
        {isPointed && pointedDay !== undefined && pointedValue !== undefined && (
          <div
            className="tamb-day-chart__tip"
            style={{ insetInlineStart: `${middleOf(pointed)}%`, translate: `-${middleOf(pointed)}%` }}
            aria-hidden
          >
            <b>{dayText(pointedDay, locale)}</b>
            <bdi>{describe(pointedValue)}</bdi>
          </div>
        )}
      </div>
      <div className="tamb-day-chart__axis" aria-hidden>
        {axisDayIndexes.map((index) => (
          <bdi key={index}>{dayText(days[index] ?? '', locale)}</bdi>
        ))}
      </div>
    </div>
  );
}
