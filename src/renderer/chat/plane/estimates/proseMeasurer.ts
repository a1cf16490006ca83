import type { Texts } from '../../../../foundation/messages/texts.ts';
import { type FontSpec, fontKeyOf } from '../../../platform/text/textWidth.ts';
import { rowMeasures } from '../../entry-views/shell/rowMeasures.ts';
import { linkMarkedLine, plainLine } from '../../markdown/lineForms.ts';
import { proseMeasures } from '../../markdown/proseMeasures.ts';
import { FULL_COLUMNS, type LineCounter } from '../../rows/estimates/columns.ts';
import { LIST_INDENT_COLUMNS } from '../../rows/estimates/markdown.ts';
import type { TableMeasuring } from '../../rows/estimates/tableCard.ts';
import { type PlaneFace, planeTypography } from '../planeTypography.ts';
import type { WidthEnvironment } from '../viewport/widthEnvironment.ts';
import { type DraftFooterWidths, draftFooterWidths } from './draftFooterWidths.ts';
import type { TextMeasurer } from './textMeasurer.ts';

/** All that measuring depends on, for one width of the rows. */
export interface MeasureContext {
  key: string;
  faces: Record<PlaneFace, FontSpec>;
  /** For the labels of buttons. */
  texts: Texts;
  rowWidthPx: number;
  tableRowWidthPx: number;
  messageColumnPx: number;
  /** Width of a Bot's text, which has no bubble. */
  textWidthPx: number;
  bubbleTextWidthPx: number;
  tableRulePx: number;
  isFontLoaded: boolean;
}

export interface ProseMeasurer extends TableMeasuring {
  key: string;
  rowWidthPx: number;
  isFontLoaded: boolean;
  markdown: LineCounter;
  /** Counts lines of markdown in the user's bubble. */
  bubbleMarkdown: LineCounter;
  plain(text: string): number;
  draftFooter: DraftFooterWidths;
}

const INDENT_STEP_PX = proseMeasures.listIndentPx / LIST_INDENT_COLUMNS;

export function createMeasureContext(
  { contentWidthPx: rowWidthPx, tableRowWidthPx, devicePixelRatio: pixelRatio }: WidthEnvironment,
  texts: Texts,
): MeasureContext | null {
  if (rowWidthPx <= 0) return null;
  const faces = planeTypography();
  const isFontLoaded = document.fonts.check(faces.body.font);
  const { bubbleMaxShare, bubbleMaxWidthPx, bubbleInlinePaddingPx } = rowMeasures;
  return {
    key: `${rowWidthPx}px ${tableRowWidthPx}px ${pixelRatio}x ${fontKeyOf(faces.body)} ${isFontLoaded ? 'loaded' : 'fallback'} ${texts.locale}`,
    faces,
    texts,
    rowWidthPx,
    tableRowWidthPx,
    messageColumnPx: rowWidthPx,
    textWidthPx: rowWidthPx,
    bubbleTextWidthPx: Math.min(rowWidthPx * bubbleMaxShare, bubbleMaxWidthPx) - bubbleInlinePaddingPx,
    tableRulePx: Math.max(1, Math.floor(proseMeasures.rulePx * pixelRatio)) / pixelRatio,
    isFontLoaded,
  };
}

export function createProseMeasurer(context: MeasureContext, measurer: TextMeasurer): ProseMeasurer {
  const { key, faces, isFontLoaded, rowWidthPx, tableRowWidthPx, messageColumnPx, tableRulePx } = context;
  // Links are set in the face of the text around them.
  function linesOf(line: string, widthPx: number, face: FontSpec) {
    const marked = linkMarkedLine(line);
    return marked === null
      ? measurer.lineCount(plainLine(line), widthPx, face)
      : measurer.lineCount(marked, widthPx, face, face);
  }
  const headingFaceOf = (level: number) => [faces.heading1, faces.heading2][level - 1] ?? faces.heading3;
  const counterAt =
    (widthPx: number): LineCounter =>
    (line, columns, headingLevel) => {
      const face = headingLevel === undefined ? faces.body : headingFaceOf(headingLevel);
      return linesOf(line, widthPx - INDENT_STEP_PX * (FULL_COLUMNS - columns), face);
    };
  const cellFaces = { body: faces.cell, semibold: faces.semiboldCell, subline: faces.small };

  return {
    key,
    isFontLoaded,
    rowWidthPx,
    tableRowWidthPx,
    messageColumnPx,
    tableRulePx,
    draftFooter: draftFooterWidths(measurer, faces, context.texts),
    markdown: counterAt(context.textWidthPx),
    bubbleMarkdown: counterAt(context.bubbleTextWidthPx),
    plain: (text) => measurer.lineCount(text, context.textWidthPx, faces.body),
    tableText(text) {
      if (text.kind === 'footnote')
        return measurer.lineCount(plainLine(text.markdown), text.widthPx, faces.small);
      const shown = text.markdown + text.pad;
      return linesOf(
        text.isTabular ? shown.replace(/\d/g, '0') : shown,
        text.textWidthPx,
        cellFaces[text.face],
      );
    },
  };
}
