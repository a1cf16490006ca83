import type { CSSProperties } from 'react';
import { KitVisuallyHidden } from '../../platform/overlays/announcer.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './usagePane.css';

const Line = ({ width, height = 12 }: { width: number; height?: number }) => (
  <span className="tamb-usage-skeleton" style={{ width, height } as CSSProperties} />
);

const Status = ({ children }: { children: string }) => (
  <KitVisuallyHidden>
    <span role="status">{children}</span>
  </KitVisuallyHidden>
);

export const MeterRowSkeleton = () => (
  <div className="tamb-usage-meter" data-component="usage-meter-row-skeleton" aria-busy>
    <span aria-hidden>
      <Line width={112} />
      <Line width={88} height={28} />
      <span className="tamb-usage-bar" />
    </span>
    <Status>{useTranslate()(text.loading)}</Status>
  </div>
);

export const SkeletonRows = ({ count, status }: { count: number; status?: string }) => (
  <div data-component="usage-skeleton-rows" aria-busy>
    {Array.from({ length: count }, (_, index) => (
      <div key={index} className="tamb-setting-card" aria-hidden>
        <div className="tamb-setting-card__words">
          <Line width={128} />
          <Line width={208} height={10} />
        </div>
      </div>
    ))}
    {status && <Status>{status}</Status>}
  </div>
);

const ChartPlaceholder = ({ legendWidths }: { legendWidths: readonly number[] }) => (
  <>
    <span className="tamb-usage-bar" />
    <span className="tamb-usage-chart__skeleton-legend">
      {legendWidths.map((width) => (
        <span key={width}>
          <Line width={width} />
          <Line width={28} />
        </span>
      ))}
    </span>
    <span className="tamb-usage-skeleton" style={{ height: 158 }} />
  </>
);

/** As high as the chart that comes, so that nothing below it moves. */
export const ChartSkeleton = ({ hasNote = false }: { hasNote?: boolean }) => (
  <div className="tamb-usage-chart" aria-busy>
    <span className="tamb-usage-chart__skeleton" data-component="usage-breakdown-chart-skeleton" aria-hidden>
      <Line width={240} height={36} />
      {hasNote && (
        <span className="tamb-usage-chart__skeleton-note">
          <Line width={280} />
        </span>
      )}
      <ChartPlaceholder legendWidths={[72, 56, 80, 64, 40]} />
    </span>
    <Status>{useTranslate()(text.loading)}</Status>
  </div>
);

/** Says why there are no bars, and takes the room of a chart that has some. */
export const EmptyChart = ({ children }: { children: string }) => (
  <div className="tamb-usage-chart__empty">
    <span className="tamb-usage-chart__skeleton" aria-hidden>
      <ChartPlaceholder legendWidths={[72]} />
    </span>
    <p>{children}</p>
  </div>
);
