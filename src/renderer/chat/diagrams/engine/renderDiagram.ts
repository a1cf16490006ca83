import { DIAGRAM_TYPES } from '../../../../contracts/host/reportValues.ts';
import { isOneOf } from '../../../../foundation/validate/records.ts';
import type { DiagramRequest, DiagramResult, DiagramType } from '../diagramResult.ts';
import { kindOf } from './diagramKinds.ts';
import type { Drawing } from './drawing.ts';
import { boxAround, boxOf, frameOf, grown } from './geometry.ts';
import { ink, rootVariables } from './palette.ts';
import { parseWithSourcePositions } from './source/sourcePositions.ts';
import { coordinates, element } from './svgWriter.ts';
import { createLabeller, type Labeller } from './text/labels.ts';
import { STRONG, type TextMeasurer } from './text/runs.ts';
import { writeLabel } from './text/svgText.ts';

/** More than this takes the page too long to parse, style and paint in one task. */
const LONGEST_SVG = 150_000;
const MARGIN = 12;

export const reportedTypeOf = (type: string): DiagramType => (isOneOf(DIAGRAM_TYPES, type) ? type : 'other');

/** Needs no DOM. Throws `TrelkSyntaxError`. */
export function renderDiagram({ code, fontFamily }: DiagramRequest, measurer: TextMeasurer): DiagramResult {
  return parseWithSourcePositions(code, ({ text, config, title }): DiagramResult => {
    const kind = kindOf(text);
    if (!kind) return { kind: 'fallback', reason: 'unsupported-type', diagramType: 'other' };
    const diagramType = reportedTypeOf(kind.type);
    const label = createLabeller(measurer);
    const drawing = kind.draw({ type: kind.type, text, config }, label);
    const { content, bounds } = withTitle(drawing, drawing.title ?? title, label);

    const view = grown(bounds, MARGIN);
    const size = { width: Math.ceil(view.right - view.left), height: Math.ceil(view.bottom - view.top) };
    const svg = element(
      'svg',
      {
        xmlns: 'http://www.w3.org/2000/svg',
        class: 'trelk-diagram',
        // Lines of width 1 at whole coordinates then cover whole pixels.
        viewBox: coordinates`${Math.round(view.left) - 0.5} ${Math.round(view.top) - 0.5} ${size.width} ${size.height}`,
        ...size,
        fill: ink.text,
        'font-family': fontFamily,
        'font-weight': 400,
        style: `${rootVariables};max-width:100%;height:auto;direction:ltr;letter-spacing:0;text-rendering:geometricPrecision`,
      },
      content,
    );
    return svg.length > LONGEST_SVG
      ? { kind: 'fallback', reason: 'too-large', diagramType }
      : { kind: 'rendered', svg, size, diagramType };
  });
}

function withTitle(drawing: Drawing, title: string | undefined, label: Labeller): Drawing {
  if (!title) return drawing;
  const { x, w } = frameOf(drawing.bounds);
  const text = label(title, { size: 14, style: STRONG, maxWidth: Math.max(320, w) });
  const frame = { x, y: drawing.bounds.top - 16 - text.height / 2, w: text.width, h: text.height };
  return {
    content: [writeLabel(text, frame), drawing.content],
    bounds: boxAround([drawing.bounds, boxOf(frame)]),
  };
}
