import { type CSSProperties, useContext } from 'react';
import { textOf } from '../steps/treeWalk.ts';
import { LayoutCellView, SizedTable } from './SizedTable.tsx';
import { SizedTableContext } from './sizedTableContext.ts';
import type { NodeProps } from '../elements/nodeProps.ts';

export function MarkdownTable({ children }: NodeProps) {
  const sized = useContext(SizedTableContext);
  if (sized) return <SizedTable sizing={sized.sizing}>{children}</SizedTable>;
  return (
    <div className="tamb-markdown-table" dir="auto" tabIndex={0}>
      <table>{children}</table>
    </div>
  );
}

export function MarkdownCell({ node, style, children }: NodeProps & { style?: CSSProperties | undefined }) {
  const { cell, isBlankTableHeaderCell, isFinalBodyRow } = node?.data?.context ?? {};
  const layout = useContext(SizedTableContext)?.layout;
  const layoutCell = cell && layout?.[cell.row]?.[cell.column];
  if (layoutCell)
    return (
      <LayoutCellView cell={layoutCell} style={style}>
        {children}
      </LayoutCellView>
    );
  // A header without a name would only confuse a screen reader.
  const Cell = node?.tagName === 'th' && !isBlankTableHeaderCell ? 'th' : 'td';
  return (
    <Cell
      style={style}
      data-blank={isBlankTableHeaderCell || undefined}
      data-final-row={isFinalBodyRow || undefined}
    >
      <div className="tamb-markdown-cell">{children}</div>
    </Cell>
  );
}

/** In a sized table, an emphasised dagger or the like points to the footnote. */
export function MarkdownEmphasis({ node, children }: NodeProps) {
  const isMarker = useContext(SizedTableContext) !== null && /^[†‡§¶]+$/.test(textOf(node));
  return isMarker ? <sup className="tamb-sized-table__marker">{children}</sup> : <em>{children}</em>;
}
