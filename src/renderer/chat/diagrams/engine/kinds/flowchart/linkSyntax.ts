import type { MarkerKind } from '../../drawing/markers.ts';
import type { GraphEdge } from '../../graph/graph.ts';
import type { Scanner } from '../../source/scanner.ts';
import { unquoted } from '../../source/statements.ts';

export type Link = Omit<GraphEdge, 'from' | 'to'>;

const PLAIN_LINK = /^(?<start>[<ox])?(?<stroke>-{2,}[->ox]|={2,}[=>ox]|-?\.+-[>ox]?|~{3,})/;
const LINK_AROUND_TEXT =
  /^(?<start>[<ox])?(?:--|==|-\.)\s*(?<text>"[^"]*"|.+?)\s*(?<stroke>-{2,}[->ox]|={2,}[=>ox]|\.+-[>ox]?)/;
const MARKERS: Record<string, MarkerKind> = {
  '<': 'arrow_point',
  '>': 'arrow_point',
  o: 'arrow_circle',
  x: 'arrow_cross',
};
const LONGEST_LINK = 6;

export function takeLink(scanner: Scanner): Link | undefined {
  const {
    start = '',
    stroke,
    text,
  } = (scanner.take(PLAIN_LINK) ?? scanner.take(LINK_AROUND_TEXT))?.groups ?? {};
  if (!stroke) return undefined;
  const dots = stroke.split('.').length - 1;
  return {
    text: unquoted(text ?? scanner.take(/^\|(\s*"[^"]*"\s*|[^|]*)\|/)?.[1] ?? ''),
    line: dots > 0 ? 'dotted' : stroke[0] === '=' ? 'thick' : stroke[0] === '~' ? 'invisible' : 'solid',
    start: MARKERS[start] ?? 'none',
    end: MARKERS[stroke.slice(-1)] ?? 'none',
    length: Math.min(LONGEST_LINK, dots || stroke.length - 2),
  };
}
