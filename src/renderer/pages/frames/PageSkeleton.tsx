import { type AnimationEvent, type CSSProperties, type ReactNode, useState } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './pageSkeleton.css';

export type PageFrameLayout = 'inline' | 'document' | 'stage';

type BarKind = 'title' | 'text' | 'heading' | 'cell';

export interface SkeletonBlock {
  kind: 'table' | Exclude<BarKind, 'cell'>;
  /** Above the block. */
  gapPx: number;
  /** The width of each bar, in percent of the line. */
  widths: readonly number[];
}

const BAR_PX: Readonly<Record<BarKind, number>> = { title: 24, heading: 16, text: 10, cell: 10 };

/** What most pages begin with. */
const BLOCKS: readonly SkeletonBlock[] = [
  { kind: 'title', gapPx: 0, widths: [37] },
  { kind: 'text', gapPx: 20, widths: [100, 100, 60] },
  { kind: 'heading', gapPx: 28, widths: [28] },
  { kind: 'table', gapPx: 14, widths: [40, 20, 24] },
  { kind: 'text', gapPx: 24, widths: [100, 92, 48] },
];
const TABLE_ROWS = 4;

const Bar = ({ kind, width }: { kind: BarKind; width: number }) => (
  <span className="tamb-page-skeleton__bar" style={{ blockSize: BAR_PX[kind], inlineSize: `${width}%` }} />
);

const skeletonTableRow = (widths: readonly number[], row: number): ReactNode => (
  <div key={row} className="tamb-page-skeleton__row" data-header={row === 0 ? '' : undefined}>
    {widths.map((width, cell) => (
      <div key={cell} className="tamb-page-skeleton__cell" data-first={cell === 0 ? '' : undefined}>
        <Bar kind="cell" width={width} />
      </div>
    ))}
  </div>
);

function PageSkeletonBlock({ block, title }: { block: SkeletonBlock; title: string }) {
  const { kind, gapPx, widths } = block;
  const style: CSSProperties = { marginBlockStart: gapPx };
  if (kind === 'table')
    return (
      <div style={style}>{Array.from({ length: TABLE_ROWS }, (_, row) => skeletonTableRow(widths, row))}</div>
    );
  if (kind === 'title' && title)
    return (
      <div className="tamb-page-skeleton__title" style={style} aria-hidden dir="auto">
        {title}
      </div>
    );
  return (
    <div style={style}>
      {widths.map((width, line) => (
        <div key={line} className="tamb-page-skeleton__line">
          <Bar kind={kind} width={width} />
        </div>
      ))}
    </div>
  );
}

const PageSkeletonBlocks = ({ isDocument, title }: { isDocument: boolean; title: string }) => (
  <div className="tamb-page-skeleton__blocks" data-document={isDocument ? '' : undefined}>
    {BLOCKS.map((block, index) => (
      <PageSkeletonBlock key={index} block={block} title={title.trim()} />
    ))}
  </div>
);

const PageSkeletonFrame = ({ layout, page }: { layout: PageFrameLayout; page: ReactNode }) =>
  layout === 'inline' ? (
    <div className="tamb-page-skeleton__card">
      <div className="tamb-page-skeleton__page">{page}</div>
      <div className="tamb-page-skeleton__fade" aria-hidden />
    </div>
  ) : (
    <div className="tamb-page-skeleton__page" data-document={layout === 'document' ? '' : undefined}>
      {page}
    </div>
  );

export interface PageSkeletonProps {
  layout: PageFrameLayout;
  isLoaded: boolean;
  title: string;
}

/**
 * Lies over a page that is being built. It doesn't appear for a quick page, and finishes its animation before it goes.
 */
export function PageSkeleton({ layout, isLoaded, title }: PageSkeletonProps) {
  const say = useTranslate();
  const [progress, setProgress] = useState({ hasStarted: false, hasEndedCycle: false, hasFinished: false });
  if (progress.hasFinished || (isLoaded && !progress.hasStarted)) return null;
  const isFading = isLoaded && progress.hasEndedCycle;
  const note = (change: Partial<typeof progress>) => (event: AnimationEvent) => {
    if (event.target === event.currentTarget) setProgress((before) => ({ ...before, ...change }));
  };
  return (
    <div
      className="tamb-page-skeleton"
      role="status"
      aria-label={say(text.building)}
      aria-hidden={isLoaded || undefined}
      data-page-skeleton=""
      data-fading={isFading ? '' : undefined}
      onAnimationStart={isLoaded ? undefined : note({ hasStarted: true })}
      onAnimationEnd={note(isFading ? { hasFinished: true } : { hasEndedCycle: true })}
    >
      <PageSkeletonFrame
        layout={layout}
        page={<PageSkeletonBlocks isDocument={layout === 'document'} title={title} />}
      />
    </div>
  );
}
