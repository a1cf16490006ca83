import type { CSSProperties } from 'react';
import { sumOf } from '../../../foundation/sumOf.ts';
import type { Bars, Point, Stacked } from './fenceData.ts';
import './blocks.css';

const SERIES = ['cyan', 'green', 'yellow', 'magenta', 'orange', 'purple', 'blue', 'red'];
const seriesColor = (index: number) => `var(--mivren-bg-${SERIES[index % SERIES.length]}-bright)`;
/** Numbers are shown as the Bot wrote them, which is in English. */
const grouped = (value: number) => value.toLocaleString('en-US');

const part = (share: number) => ({ '--part': `${Math.max(0, share) * 100}%` }) as CSSProperties;

const Dot = ({ color, size }: { color: string; size: number }) => (
  <i className="tamb-data-block__dot" style={{ background: color, inlineSize: size, blockSize: size }} />
);

export function BarsBlock({ points, emphasis }: Bars) {
  const scale = Math.max(1, ...points.map(({ value }) => value));
  return (
    <div className="tamb-data-bars" data-document-block="bars">
      {points.map(({ label, value, display, meta }, index) => (
        <div key={index} data-emphasis={index === emphasis ? '' : undefined}>
          <span className="tamb-data-block__label">{label}</span>
          <i style={part(value / scale)} />
          <b>
            {display}
            {meta && <small> · {meta}</small>}
          </b>
        </div>
      ))}
    </div>
  );
}

export function StackedBlock({ series, bars }: Stacked) {
  const totals = bars.map(({ values }) => sumOf(values));
  const scale = Math.max(1, ...totals);
  return (
    <div className="tamb-data-stacked" data-document-block="stacked">
      <p className="tamb-data-block__legend">
        {series.map((name, index) => (
          <span key={index}>
            <Dot color={seriesColor(index)} size={6} />
            {name}
          </span>
        ))}
      </p>
      {bars.map(({ label, values }, index) => (
        <div key={index}>
          <span className="tamb-data-block__label">{label}</span>
          <span
            className="tamb-data-stacked__bar"
            style={{ inlineSize: `${(88 * Math.max(0, totals[index]!)) / scale}%` }}
          >
            {values.map(
              (value, at) =>
                value > 0 && <i key={at} style={{ flexGrow: value, background: seriesColor(at) }} />,
            )}
          </span>
          <b>{grouped(totals[index]!)}</b>
        </div>
      ))}
    </div>
  );
}

const COLUMN_PX = 88;

export function ColumnsBlock({ points, emphasis }: Bars) {
  const scale = Math.max(1, ...points.map(({ value }) => value));
  return (
    <div
      className="tamb-data-columns"
      data-document-block="columns"
      style={{ gridTemplateColumns: `repeat(${Math.max(1, points.length)}, minmax(0, 1fr))` }}
    >
      {points.map(({ label, value, display }, index) => (
        <div key={index} data-emphasis={index === emphasis ? '' : undefined}>
          <span>{display}</span>
          <i style={{ blockSize: Math.max(4, (Math.max(0, value) / scale) * COLUMN_PX) }} />
          <span>{label}</span>
        </div>
      ))}
    </div>
  );
}

const LINE = { width: 640, height: 120 };

export function LineBlock({ points }: { points: readonly Point[] }) {
  const values = points.map(({ value }) => value);
  const [low, high] = [Math.min(0, ...values), Math.max(1, ...values)];
  const x = (index: number) => ((index + 0.5) / points.length) * LINE.width;
  const y = (value: number) => LINE.height - 6 - ((value - low) / (high - low)) * (LINE.height - 12);
  const label = points.map((point) => `${point.display} ${point.label}`).join(', ');
  return (
    <div className="tamb-data-line" data-document-block="line">
      <svg
        viewBox={`0 0 ${LINE.width} ${LINE.height}`}
        preserveAspectRatio="none"
        role="img"
        aria-label={label}
      >
        <path d={`M0 ${y(0)}H${LINE.width}`} data-ground="" />
        <path d={`M${points.map(({ value }, index) => `${x(index)} ${y(value)}`).join('L')}`} />
      </svg>
      <div style={{ gridTemplateColumns: `repeat(${points.length}, minmax(0, 1fr))` }}>
        {points.map((point, index) => (
          <span key={index}>
            <b>{point.display}</b>
            {point.label}
          </span>
        ))}
      </div>
    </div>
  );
}

const RING = { centre: 60, radius: 44, width: 24 };
const CIRCUMFERENCE = 2 * Math.PI * RING.radius;
const GAP = 1.5;

export function PieBlock({ points }: { points: readonly Point[] }) {
  const parts = points.filter(({ value }) => value > 0);
  const total = sumOf(parts.map(({ value }) => value)) || 1;
  const ring = { cx: RING.centre, cy: RING.centre, r: RING.radius, strokeWidth: RING.width, fill: 'none' };
  const lengths = parts.map(({ value }) => (value / total) * CIRCUMFERENCE);
  return (
    <div className="tamb-data-pie" data-document-block="pie">
      <svg
        viewBox="0 0 120 120"
        role="img"
        aria-label={parts.map(({ value, label }) => `${value} ${label}`).join(', ')}
      >
        <circle {...ring} stroke="var(--mivren-bg-quinary)" />
        {lengths.map((length, index) => (
          <circle
            key={index}
            {...ring}
            stroke={seriesColor(index)}
            strokeDasharray={`${Math.max(0, length - (parts.length > 1 ? GAP : 0))} ${CIRCUMFERENCE}`}
            strokeDashoffset={-sumOf(lengths.slice(0, index))}
          />
        ))}
      </svg>
      <ul>
        {parts.map(({ value, label }, index) => (
          <li key={index}>
            <Dot color={seriesColor(index)} size={8} />
            <b>{grouped(value)}</b>
            {label}
            <small>{Math.round((value / total) * 100)}%</small>
          </li>
        ))}
      </ul>
    </div>
  );
}
