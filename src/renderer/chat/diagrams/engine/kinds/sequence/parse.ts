import type { ConnectorLook } from '../../drawing/connector.ts';
import type { MarkerKind } from '../../drawing/markers.ts';
import { getOrAdd } from '../../getOrAdd.ts';
import { readStatements, type Statement, unquoted } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';
import { readColour } from '../../styles/colours.ts';
import { checkCssValue } from '../../styles/cssGuard.ts';

export interface Participant {
  name: string;
  isActor: boolean;
  /** It appears where it is created, not at the top. */
  isCreated: boolean;
  group: Group | undefined;
}

export interface Group {
  title: string;
  colour: string | undefined;
}

/** Participants are named by their index. */
export type Step =
  | {
      kind: 'message';
      from: number;
      to: number;
      text: string;
      look: ConnectorLook;
      number: number | undefined;
      activation: string;
    }
  | { kind: 'note'; side: 'left' | 'right' | 'over'; first: number; last: number; text: string }
  | { kind: 'activate' | 'deactivate' | 'create' | 'destroy'; participant: number }
  | {
      kind: 'fragment';
      keyword: string;
      colour: string | undefined;
      branches: { text: string; steps: Step[] }[];
    };

type Fragment = Extract<Step, { kind: 'fragment' }>;

/** A semicolon ends a statement only in front of another message: in prose it is far more often text. */
const STATEMENT = /(?:[^;\n]|(?<!sequenceDiagram);(?![ \t]*(?:$|\w+ ?--?[>x)])))+/gm;
const MESSAGE = /^(.+?)\s*(<<)?(--?)(>>|>|x(?!-\w+-)|\))\s*([+-]?)\s*([^:>]+?)\s*(?::(.*))?$/;
/** Tried first, so that the "-x" in a name is no arrow. */
const ARROW_MESSAGE = /^([^:]+?)\s*(<<)?(--?)(>>|>)\s*([+-]?)\s*([^:>]+?)\s*(?::(.*))?$/;
const HEADS: Record<string, MarkerKind> = { '>>': 'arrow_point', x: 'arrow_cross', ')': 'open_arrow' };

function splitColour(text: string): Group {
  const [, first = '', rest = ''] = /^(\w+\([^)]*\)|\S+)\s*(.*)/.exec(text) ?? [];
  if (first === 'transparent') return { title: rest, colour: undefined };
  return readColour(first)
    ? { title: rest, colour: checkCssValue(first) }
    : { title: text, colour: undefined };
}

export function parseSequenceDiagram(source: DiagramSource) {
  const { body, title } = readStatements(source, { pattern: STATEMENT, hasTitle: true });
  const participants: Participant[] = [];
  const indexes = new Map<string, number>();
  const steps: Step[] = [];
  const open: { fragment: Fragment; statement: Statement }[] = [];
  let group: Group | undefined;
  let numbering: { next: number; step: number } | undefined;

  const add = (step: Step) => (open.at(-1)?.fragment.branches.at(-1)?.steps ?? steps).push(step);
  const indexOf = (id: string) =>
    getOrAdd(
      indexes,
      unquoted(id),
      () => participants.push({ name: unquoted(id), isActor: false, isCreated: false, group }) - 1,
    );

  function declare([, create, sort, id = '', alias]: RegExpExecArray): void {
    const participant = indexOf(id);
    participants[participant] = {
      name: unquoted(alias ?? id),
      isActor: sort === 'actor',
      isCreated: create !== undefined,
      group,
    };
    if (create) add({ kind: 'create', participant });
  }

  function send([
    ,
    from = '',
    bothWays,
    line,
    head = '',
    activation = '',
    to = '',
    text = '',
  ]: RegExpExecArray): void {
    const look: ConnectorLook = {
      line: line === '--' ? 'dotted' : 'solid',
      start: bothWays ? 'arrow_point' : 'none',
      end: HEADS[head] ?? 'none',
    };
    add({
      kind: 'message',
      from: indexOf(from),
      to: indexOf(to),
      text: text.replace(/^\s*(?:no)?wrap:/, '').trim(),
      look,
      number: numbering?.next,
      activation,
    });
    if (numbering) numbering.next += numbering.step;
  }

  /** A message may go on in the next line. */
  function continueMessage(text: string): boolean {
    const last = (open.at(-1)?.fragment.branches.at(-1)?.steps ?? steps).at(-1);
    if (last?.kind !== 'message' || /^end$|--?[>x)]/.test(text)) return false;
    last.text = `${last.text} ${text}`.trim();
    return true;
  }

  for (const statement of body) {
    const { text } = statement;
    const [, word = '', rest = ''] = /^(\w+)(?:\s+(?!-|<<)(.*)|$)/.exec(text) ?? [];
    const keyword = word.toLowerCase();
    const declaration = /^(create\s+)?(participant|actor)\s+(.+?)(?:@\{.*\})?(?:\s+as\s+(.+))?$/.exec(text);
    const [, side, first = '', last = first, note = ''] =
      /^note\s+(left|right|over)(?:\s+of)?\s+([^,:]+)(?:,([^:]+))?:(.*)/i.exec(text) ?? [];
    const message = ARROW_MESSAGE.exec(text) ?? MESSAGE.exec(text);
    const within = open.at(-1)?.fragment;

    if (declaration) declare(declaration);
    else if (side)
      add({
        kind: 'note',
        side: /left/i.test(side) ? 'left' : /right/i.test(side) ? 'right' : 'over',
        first: indexOf(first),
        last: indexOf(last),
        text: note.trim(),
      });
    else if (rest && (keyword === 'activate' || keyword === 'deactivate' || keyword === 'destroy'))
      add({ kind: keyword, participant: indexOf(rest) });
    else if (keyword === 'autonumber') {
      const [next = 1, step = 1] = rest.match(/\d+/g)?.map(Number) ?? [];
      numbering = rest === 'off' ? undefined : { next, step };
    } else if (keyword === 'box') group = splitColour(rest);
    else if (/^(?:loop|alt|opt|par|par_over|critical|break|rect)$/.test(keyword)) {
      const colour = keyword === 'rect' ? splitColour(rest).colour : undefined;
      const fragment: Fragment = { kind: 'fragment', keyword, colour, branches: [{ text: rest, steps: [] }] };
      add(fragment);
      open.push({ fragment, statement });
    } else if (within && /^(?:else|and|option)$/.test(keyword))
      within.branches.push({ text: rest, steps: [] });
    else if (keyword === 'end' && group) group = undefined;
    else if (keyword === 'end' && within) open.pop();
    else if (/^(?:links?|properties|details)$/.test(keyword)) continue;
    else if (message) send(message);
    else if (!continueMessage(text)) throw statement.error();
  }
  if (open[0]) throw open[0].statement.error("Expecting 'end'");
  return { title, participants, steps };
}
