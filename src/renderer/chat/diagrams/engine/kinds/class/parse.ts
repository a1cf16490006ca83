import type { MarkerKind } from '../../drawing/markers.ts';
import type { Direction } from '../../geometry.ts';
import { getOrAdd } from '../../getOrAdd.ts';
import type { GraphCluster, GraphEdge } from '../../graph/graph.ts';
import { directionOf, readStatements } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';
import { createStyleSheet } from '../../styles/authorStyles.ts';

export interface ClassBox {
  id: string;
  parent: string | undefined;
  name: string;
  stereotype?: string;
  members: string[];
}

const NAME = String.raw`(\x60[^\x60]+\x60|[\p{L}\p{N}_]+(?:[-.][\p{L}\p{N}_]+)*(?:~[^:"{]*?~+)?)`;
const pattern = (source: string) => new RegExp(`^${source};?$`, 'su');
const RELATION = pattern(
  String.raw`${NAME}\s*(?:"([^"]*)")?\s*(<\||[*o<]|\(\))?(--|\.\.)(\|>|[*>]|o\b|\(\))?\s*(?:"([^"]*)")?\s*${NAME}\s*(?::\s*(.*))?`,
);
const DECLARATION = pattern(
  String.raw`class\s+${NAME}(?:\["([^"]*)"\])?\s*(?::::([\w-]+))?\s*(?:<<(.+?)>>)?\s*(?:\{(.*)\})?`,
);
const MEMBER = pattern(String.raw`${NAME}\s*(?::\s*(.+))?`);
const ANNOTATION = pattern(String.raw`(<<.+>>)\s*${NAME}`);
const NOTE = pattern(String.raw`note\s+(?:for\s+${NAME}\s+)?"(.*)"`);
/** A class with its body is one statement, and so is a note of several lines. */
const STATEMENT = /[ \t]*class [^{\n]*\{(?:\{[^{}]*\}|[^{}])*\}|[ \t]*note [^"\n]*"[^"]*"|.+/g;

const MARKERS: Record<string, MarkerKind> = {
  '<|': 'triangle',
  '|>': 'triangle',
  '*': 'diamond',
  o: 'hollow_diamond',
  '<': 'open_arrow',
  '>': 'open_arrow',
  '()': 'ring',
};

/** `List~int~` is `List<int>`. A tilde at the start is a visibility. */
export const withGenerics = (text: string) =>
  text.replace(/(?<=\w)~(?=\w)/g, '<').replace(/(?<=[\w\]?])~+/g, (tildes) => '>'.repeat(tildes.length));

export function parseClassDiagram(source: DiagramSource) {
  const styles = createStyleSheet();
  const classes = new Map<string, ClassBox>();
  const namespaces = new Map<string, GraphCluster>();
  const notes: { id: string; text: string }[] = [];
  const edges: GraphEdge[] = [];
  const open: string[] = [];
  let direction: Direction = 'TB';

  function mention(written: string): ClassBox {
    const name = withGenerics(written.replaceAll('`', ''));
    const id = name.replace(/<.*/, '');
    const box = getOrAdd(classes, id, () => ({ id, parent: undefined, name, members: [] }));
    if (box.name === id) box.name = name;
    box.parent ??= open.at(-1);
    return box;
  }

  function addMembers(box: ClassBox, text = ''): void {
    for (const member of text.split('\n').map((line) => line.trim())) {
      const stereotype = /^<<(.+)>>$/.exec(member)?.[1];
      if (stereotype) box.stereotype = stereotype;
      else if (member) box.members.push(withGenerics(member));
    }
  }

  function declare([, name = '', title, className, stereotype, members]: RegExpExecArray): void {
    const box = Object.assign(mention(name), title && { name: title }, stereotype && { stereotype });
    if (className) styles.assign(box.id, className);
    addMembers(box, members);
  }

  for (const statement of readStatements(source, { pattern: STATEMENT }).body) {
    const { text } = statement;
    const turned = directionOf(text);
    const declaration = DECLARATION.exec(text);
    const [, from, startText, start = '', line, end = '', endText, to = '', meaning] =
      RELATION.exec(text) ?? [];
    const [, annotation, annotated = ''] = ANNOTATION.exec(text) ?? [];
    const [, noted, note] = NOTE.exec(text) ?? [];
    const [, owner, member] = MEMBER.exec(text) ?? [];
    const namespace = /^namespace\s+(\S+?)\s*\{$/.exec(text)?.[1];
    if (turned) direction = turned;
    else if (declaration) declare(declaration);
    else if (from)
      edges.push({
        from: mention(from).id,
        to: mention(to).id,
        text: meaning,
        startText,
        endText,
        line: line === '..' ? 'dotted' : 'solid',
        start: MARKERS[start] ?? 'none',
        end: MARKERS[end] ?? 'none',
      });
    else if (annotation) addMembers(mention(annotated), annotation);
    else if (note !== undefined) {
      const id = `note ${notes.length}`;
      notes.push({ id, text: note });
      if (noted) edges.push({ from: id, to: mention(noted).id, line: 'dotted' });
    } else if (namespace) {
      const id = `namespace ${namespace}`;
      getOrAdd(namespaces, id, () => ({ id, parent: open.at(-1), title: namespace }));
      open.push(id);
    } else if (text === '}' && open.length > 0) open.pop();
    else if (owner) addMembers(mention(owner), member);
    else if (!styles.read(text) && !/^(?:click|link|callback)\s/.test(text)) throw statement.error();
  }
  return {
    direction,
    classes: [...classes.values()],
    clusters: [...namespaces.values()],
    notes,
    edges,
    styles,
  };
}
