import type { ComponentType } from 'react';
import { BarsBlock, ColumnsBlock, LineBlock, PieBlock, StackedBlock } from './charts.tsx';
import { DayBlock } from './DayBlock.tsx';
import { readBars, readDay, readLinks, readPoints, readRows, readStacked, readVideo } from './fenceData.ts';
import { LinksBlock, RowsBlock, VideoBlock } from './lists.tsx';
import './blocks.css';

export interface FenceRendererProps {
  kind: string;
  meta: string;
  source: string;
  editable: boolean;
}

export type FenceRenderers = Readonly<Record<string, ComponentType<FenceRendererProps>>>;

/** A text that doesn't read as data of its kind shows as it is. */
const rendererOf = <Data extends object>(read: (source: string) => Data | null, View: ComponentType<Data>) =>
  function FenceRenderer({ source, kind }: FenceRendererProps) {
    const data = read(source);
    if (data) return <View {...data} />;
    return (
      <pre className="tamb-data-block__raw" data-document-block={kind}>
        {source}
      </pre>
    );
  };

const points = (source: string) => {
  const read = readPoints(source);
  return read && { points: read };
};
const rows = (source: string) => {
  const read = readRows(source);
  return read && { rows: read };
};

export const defaultRenderers: FenceRenderers = {
  rows: rendererOf(rows, RowsBlock),
  bars: rendererOf(readBars, BarsBlock),
  stacked: rendererOf(readStacked, StackedBlock),
  columns: rendererOf(readBars, ColumnsBlock),
  line: rendererOf(points, LineBlock),
  pie: rendererOf(points, PieBlock),
  day: rendererOf(readDay, DayBlock),
  video: rendererOf(readVideo, VideoBlock),
  links: rendererOf(readLinks, LinksBlock),
};
