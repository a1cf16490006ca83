export type CellTone = 'default' | 'positive' | 'negative' | 'muted';

export type CellContent =
  | { kind: 'header'; label: string; subline: string | null }
  | { kind: 'summaryLabel'; label: string }
  /** The pad is drawn invisibly after the value, so that the numbers of a column line up. */
  | { kind: 'value'; markdown: string; pad?: { text: string } };

export interface LayoutCell {
  element: 'columnHeader' | 'rowHeader' | 'data';
  weight: 'semibold' | 'regular';
  hasLeadingRule: boolean;
  isNumeric: boolean;
  tone: CellTone;
  content: CellContent;
}

/** Rows of cells, the header row first. */
export type TableLayout = LayoutCell[][];
