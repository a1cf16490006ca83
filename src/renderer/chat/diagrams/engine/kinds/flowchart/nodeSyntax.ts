import type { ShapeName } from '../../drawing/shapes.ts';
import { readProperties } from '../../source/properties.ts';
import type { Scanner } from '../../source/scanner.ts';
import { unquoted } from '../../source/statements.ts';

/** A node as a statement mentions it. Another mention may give its text and shape. */
export interface NodeMention {
  id: string;
  text?: string | undefined;
  shape?: ShapeName | undefined;
  className?: string | undefined;
}

const NODE_ID = /^[\p{L}\p{N}\p{Extended_Pictographic}_$]+(?:[-./][\p{L}\p{N}_]+)*/u;

/** Longer openings come first. */
const BRACKETS: [opening: string, closing: string, shape: ShapeName][] = [
  ['(((', ')))', 'doubleCircle'],
  ['((', '))', 'circle'],
  ['([', '])', 'stadium'],
  ['(', ')', 'rounded'],
  ['[[', ']]', 'subroutine'],
  ['[(', ')]', 'cylinder'],
  ['[/', '/]', 'leanRight'],
  ['[/', '\\]', 'trapezoid'],
  ['[\\', '\\]', 'leanLeft'],
  ['[\\', '/]', 'invertedTrapezoid'],
  ['[', ']', 'box'],
  ['{{', '}}', 'hexagon'],
  ['{', '}', 'diamond'],
  ['>', ']', 'flag'],
];

const SHAPE_NAMES: Partial<Record<ShapeName, string>> = {
  rounded: 'rounded event delay',
  stadium: 'stadium pill terminal',
  subroutine: 'subproc subprocess subroutine fr-rect',
  cylinder: 'cyl cylinder db database das disk h-cyl lin-cyl',
  document: 'doc docs document documents lin-doc',
  circle: 'circle circ',
  doubleCircle: 'dbl-circ double-circle',
  diamond: 'diam diamond decision question',
  hexagon: 'hex hexagon prepare',
  flag: 'odd flag',
  leanRight: 'lean-r lean-right in-out',
  leanLeft: 'lean-l lean-left out-in',
  trapezoid: 'trap-b trapezoid priority',
  invertedTrapezoid: 'trap-t inv-trapezoid manual',
  text: 'text',
  note: 'comment brace braces',
  start: 'start sm-circ small-circle f-circ junction',
  stop: 'stop fr-circ framed-circle',
  bar: 'fork join',
};
const namedShapes = new Map(
  Object.entries(SHAPE_NAMES).flatMap(([shape, names]) =>
    names.split(' ').map((name) => [name, shape as ShapeName] as const),
  ),
);

export function takeNode(scanner: Scanner): NodeMention {
  const [id] = scanner.expect(NODE_ID, 'a node');
  const form = takeBrackets(scanner) ?? takeProperties(scanner);
  return { id, ...form, className: scanner.take(/^:::(\w+(?:-\w+)*)/)?.[1] };
}

export function takeBrackets(scanner: Scanner): { text: string; shape: ShapeName } | undefined {
  const rest = scanner.rest();
  const candidates = BRACKETS.filter(([opening]) => rest.startsWith(opening));
  for (const [opening, closing, shape] of candidates) {
    const end = endOfText(rest, opening.length, closing);
    if (end < 0) continue;
    scanner.skip(end + closing.length);
    return { text: unquoted(rest.slice(opening.length, end)), shape };
  }
  if (candidates.length > 0) throw scanner.expecting('a closing bracket');
  return undefined;
}

/** Skips what is quoted, and brackets that the text opens itself. */
function endOfText(rest: string, start: number, closing: string): number {
  let depth = 0;
  for (let at = start + (/^\s*"[^"]*"/.exec(rest.slice(start))?.[0].length ?? 0); at < rest.length; at++) {
    if (depth === 0 && rest.startsWith(closing, at)) return at;
    if ('([{'.includes(rest.charAt(at))) depth++;
    else if (depth > 0 && ')]}'.includes(rest.charAt(at))) depth--;
    else if (rest.charAt(at) === closing.at(-1)) break;
  }
  return -1;
}

/** An image named in the properties isn't loaded. */
function takeProperties(scanner: Scanner): Pick<NodeMention, 'text' | 'shape'> | undefined {
  const body = scanner.take(/^@\{((?:"[^"]*"|[^"}])*)\}/)?.[1];
  if (body === undefined) return undefined;
  const properties = readProperties(body);
  return { text: properties.get('label'), shape: namedShapes.get(properties.get('shape') ?? '') };
}
