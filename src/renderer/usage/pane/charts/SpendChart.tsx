import { KitVisuallyHidden } from '../../../platform/overlays/announcer.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { segmentColors } from '../../../platform/ui-kit/choices/segmentColors.ts';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { centsText } from '../model/meters.ts';
import type { SpendChartRecord } from './cumulativeSpend.ts';
import { LegendSwatch } from './legend.tsx';
import './charts.css';

/** The scale of the drawing. `charts.css` says how high it is on the page. */
const VIEW_WIDTH = 560;
const VIEW_HEIGHT = 144;
/** Leaves room for the lines' own width. */
const TOP = 4;

const limitInk = 'var(--mivren-icon-tertiary)';
const beforeInk = 'var(--mivren-icon-quaternary)';

/** What was spent since the billing cycle began, day by day. Time runs to the right in every language. */
export function SpendChart({ chart }: { chart: SpendChartRecord }) {
  const { say, locale } = useTexts();
  const { title, subtitle, currentPoints, previousPoints, spendingLimitCents, cycle, footnotes } = chart;
  const now = currentPoints.at(-1);
  const before = previousPoints?.at(-1);
  const money = (cents: number) => centsText(cents, locale);
  const peak = Math.max(1, now?.totalCents ?? 0, before?.totalCents ?? 0, spendingLimitCents ?? 0);
  const heightOf = (cents: number) => VIEW_HEIGHT - (cents / peak) * (VIEW_HEIGHT - TOP);
  const step = VIEW_WIDTH / Math.max(1, cycle.days - 1);
  const lineOf = (amounts: readonly number[]) =>
    amounts.map((cents, index) => `${index * step},${heightOf(cents)}`).join(' ');
  const total = lineOf(currentPoints.map(({ totalCents }) => totalCents));
  const legendLabel = (label: string, cents: number) => (
    <>
      {label} <b>{money(cents)}</b>
    </>
  );

  return (
    <figure className="tamb-spend-chart">
      <figcaption>
        <b>{title}</b>
        <p>{subtitle}</p>
      </figcaption>
      <ul className="tamb-spend-chart__legend">
        <LegendSwatch
          color={segmentColors.blue}
          shape="line"
          label={legendLabel(say(text.thisCycle), now?.totalCents ?? 0)}
        />
        <LegendSwatch
          color={segmentColors.purple}
          shape="line"
          label={legendLabel(say(text.orvoBotShare), now?.orvoBotCents ?? 0)}
        />
        {before && (
          <LegendSwatch
            color={beforeInk}
            shape="line"
            muted
            label={legendLabel(say(text.lastCycle), before.totalCents)}
          />
        )}
        {spendingLimitCents !== null && (
          <LegendSwatch
            color={limitInk}
            shape="dashed-line"
            label={legendLabel(say(sharedText.spendLimit), spendingLimitCents)}
          />
        )}
      </ul>
      <svg viewBox={`0 0 ${VIEW_WIDTH} ${VIEW_HEIGHT}`} preserveAspectRatio="none" aria-hidden>
        {spendingLimitCents !== null && (
          <path
            stroke={limitInk}
            strokeDasharray="4 4"
            d={`M0 ${heightOf(spendingLimitCents)}H${VIEW_WIDTH}`}
          />
        )}
        {previousPoints && (
          <polyline
            stroke={beforeInk}
            strokeWidth={2}
            points={lineOf(previousPoints.map(({ totalCents }) => totalCents))}
          />
        )}
        <polygon
          fill={segmentColors.blue}
          points={`0,${VIEW_HEIGHT} ${total} ${(currentPoints.length - 1) * step},${VIEW_HEIGHT}`}
        />
        <polyline
          stroke={segmentColors.purple}
          strokeWidth={2}
          points={lineOf(currentPoints.map(({ orvoBotCents }) => orvoBotCents))}
        />
        <polyline stroke={segmentColors.blue} strokeWidth={2} points={total} />
        <path stroke="var(--mivren-stroke-secondary)" d={`M0 ${VIEW_HEIGHT}H${VIEW_WIDTH}`} />
      </svg>
      <p className="tamb-spend-chart__axis" aria-hidden>
        <bdi>{cycle.first}</bdi>
        <bdi>{cycle.last}</bdi>
      </p>
      <KitVisuallyHidden as="div">
        <table>
          <caption>{title}</caption>
          <thead>
            <tr>
              <th scope="col">{say(text.day)}</th>
              <th scope="col">{say(text.thisCycle)}</th>
              <th scope="col">{say(text.orvoBotShare)}</th>
              {previousPoints && <th scope="col">{say(text.lastCycle)}</th>}
            </tr>
          </thead>
          <tbody>
            {currentPoints.map((point, index) => (
              <tr key={point.dayKey}>
                <th scope="row">{point.label}</th>
                <td>{money(point.totalCents)}</td>
                <td>{money(point.orvoBotCents)}</td>
                {previousPoints && (
                  <td>{previousPoints[index] && money(previousPoints[index].totalCents)}</td>
                )}
              </tr>
            ))}
          </tbody>
        </table>
      </KitVisuallyHidden>
      {footnotes.map((footnote) => (
        <p key={footnote}>{footnote}</p>
      ))}
    </figure>
  );
}
