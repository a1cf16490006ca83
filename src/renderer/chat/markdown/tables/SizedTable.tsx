import { Children, type CSSProperties, isValidElement, type ReactNode } from 'react';
import type { TableSizing } from './columnSizing.ts';
import './sizedTable.css';
import type { LayoutCell } from './tableLayout.ts';

/** Fills the width that its card has from `tableCardWidthPx`, and scrolls where that is less than its minimum. */
export const SizedTable = ({ sizing, children }: { sizing: TableSizing; children: ReactNode }) => (
  <div className="tamb-sized-table" dir="auto" tabIndex={0}>
    <table style={{ minWidth: sizing.minWidthPx }}>
      <colgroup>
        {sizing.shares.map((share, column) => (
          <col key={column} style={{ width: `${share * 100}%` }} />
        ))}
      </colgroup>
      {children}
    </table>
  </div>
);

const scopes = { columnHeader: 'col', rowHeader: 'row', data: undefined };

interface LayoutCellViewProps {
  cell: LayoutCell;
  /** The alignment that the author has given to the column, which goes before that of numbers. */
  style?: CSSProperties | undefined;
  /** The cell's markdown, drawn. */
  children: ReactNode;
}

export function LayoutCellView({ cell, style, children }: LayoutCellViewProps) {
  const isHeader = cell.element !== 'data' && Children.count(children) > 0;
  const Cell = isHeader ? 'th' : 'td';
  return (
    <Cell
      style={style}
      scope={isHeader ? scopes[cell.element] : undefined}
      data-weight={cell.weight}
      data-tone={cell.tone}
      data-numeric={cell.isNumeric || undefined}
      data-leading-rule={cell.hasLeadingRule || undefined}
    >
      <div className="tamb-markdown-cell">{contentOf(cell, children)}</div>
    </Cell>
  );
}

function contentOf({ content }: LayoutCell, children: ReactNode): ReactNode {
  if (content.kind === 'summaryLabel') return content.label;
  if (content.kind === 'value')
    return (
      <>
        {children}
        {content.pad && <span className="tamb-sized-table__pad" data-pad={content.pad.text} />}
      </>
    );
  const parts = Children.toArray(children);
  const lineBreak = parts.findIndex((part) => isValidElement(part) && part.type === 'br');
  if (content.subline === null || lineBreak === -1) return children;
  return (
    <>
      {parts.slice(0, lineBreak + 1)}
      <small>{parts.slice(lineBreak + 1)}</small>
    </>
  );
}
