import type { ShapeName } from '../../drawing/shapes.ts';
import type { Direction } from '../../geometry.ts';
import { getOrAdd } from '../../getOrAdd.ts';
import type { GraphEdge } from '../../graph/graph.ts';
import { directionOf, readStatements, type Statement } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';
import { createStyleSheet } from '../../styles/authorStyles.ts';

export interface State {
  id: string;
  parent: string | undefined;
  /** A composite state, or one of its concurrent regions, has the shape `cluster`. */
  shape: ShapeName | 'cluster';
  lines: string[];
  direction?: Direction;
}

const ID = String.raw`(\[\*\]|[\p{L}\p{N}_]+(?:[-.][\p{L}\p{N}_]+)*)(?::::([\w-]+))?`;
const TRANSITION = new RegExp(String.raw`^${ID}\s*-->\s*${ID}\s*(?::\s*(.*))?;?$`, 'u');
const DECLARATION = new RegExp(
  String.raw`^(?:state\s+)?(?:"([^"]*)"\s+as\s+)?${ID}\s*(?:<<(\w+)>>|(\{)|:\s*(.*))?$`,
  'u',
);
const NOTE = /^note\s+(left|right)\s+of\s+([^\s:]+)\s*(?::(.*)|\n(.*)end note)$/s;
/** A note of several lines is one statement. */
const STATEMENT = /[ \t]*note [^:\n]*\n[^]*?end note|.+/g;
const PSEUDO_STATES = new Map<string | undefined, ShapeName>([
  ['choice', 'choice'],
  ['fork', 'bar'],
  ['join', 'bar'],
]);

export function parseStateDiagram(source: DiagramSource) {
  const styles = createStyleSheet();
  const states = new Map<string, State>();
  const edges: GraphEdge[] = [];
  const open: { composite: State; region: State; statement: Statement }[] = [];
  let direction: Direction = 'TB';

  function add(id: string, shape: State['shape'], parent = open.at(-1)?.region.id): State {
    return getOrAdd(states, id, () => ({ id, parent, shape, lines: [] }));
  }

  function mention(id: string, className: string | undefined, terminal: 'start' | 'stop'): State {
    if (className) styles.assign(id, className);
    return id === '[*]' ? add(`${terminal} ${open.at(-1)?.region.id ?? ''}`, terminal) : add(id, 'rounded');
  }

  function declare(
    statement: Statement,
    [, name, id = '', className, pseudo, brace, description]: RegExpExecArray,
  ): void {
    const state = mention(id, className, 'start');
    state.lines.push(...[name, description].filter((line) => line !== undefined));
    state.shape = brace ? 'cluster' : (PSEUDO_STATES.get(pseudo) ?? state.shape);
    if (brace) open.push({ composite: state, region: state, statement });
  }

  /** With the first divider, what the composite state holds so far becomes a region too. */
  function beginRegion(within: (typeof open)[number]): void {
    const addRegion = () =>
      Object.assign(add(`region ${states.size}`, 'cluster', within.composite.id), { lines: [''] });
    if (within.region === within.composite) {
      const members = [...states.values()].filter(({ parent }) => parent === within.composite.id);
      const first = addRegion();
      for (const member of members) member.parent = first.id;
    }
    within.region = addRegion();
  }

  for (const statement of readStatements(source, { pattern: STATEMENT }).body) {
    const { text } = statement;
    if (/^(?:hide empty|scale \d|click \w)/.test(text) || styles.read(text)) continue;
    const within = open.at(-1);
    const turned = directionOf(text);
    const [, from, fromClass, to = '', toClass, event] = TRANSITION.exec(text) ?? [];
    const [, side, noted = '', line, lines] = NOTE.exec(text) ?? [];
    const declaration = DECLARATION.exec(text);
    if (turned && within) within.region.direction = turned;
    else if (turned) direction = turned;
    else if (within && text === '}') open.pop();
    else if (within && text === '--') beginRegion(within);
    else if (from)
      edges.push({
        from: mention(from, fromClass, 'start').id,
        to: mention(to, toClass, 'stop').id,
        text: event,
        end: 'arrow_point',
      });
    else if (side) {
      const note = add(`note ${states.size}`, 'note', add(noted, 'rounded').parent);
      note.lines.push((line ?? lines ?? '').trim());
      edges.push({
        ...(side === 'left' ? { from: note.id, to: noted } : { from: noted, to: note.id }),
        line: 'dotted',
      });
    } else if (declaration) declare(statement, declaration);
    else throw statement.error();
  }
  if (open[0]) throw open[0].statement.error("Expecting '}'");
  return { direction, states, edges, styles };
}
