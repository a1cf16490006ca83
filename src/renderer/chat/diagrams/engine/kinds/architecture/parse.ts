import { readStatements, type Statement, unquoted } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';

export type Side = 'T' | 'B' | 'L' | 'R';

export interface Part {
  sort: 'group' | 'service' | 'junction';
  id: string;
  /** The name of an icon, or a text in quotes. */
  icon: string;
  title: string;
  /** The id of its group. */
  parent: string | undefined;
}

export interface EdgeEnd {
  id: string;
  side: Side;
  /** The edge ends at the frame of the service's group. */
  isAtGroup: boolean;
  hasArrow: boolean;
}

export interface ArchitectureEdge {
  from: EdgeEnd;
  to: EdgeEnd;
  text: string;
}

const PART =
  /^(group|service|junction)\s+([\w-]+)\s*(?:\(\s*("[^"]*"|[^)"]*)\))?\s*(?:\[([^\]]*)\])?\s*(?:\bin\s+([\w-]+))?$/;
const EDGE =
  /^([\w-]+)(\{group\})?\s*:\s*([TBLR])\s*(<)?-(?:\[([^\]]*)\])?-(>)?\s*([TBLR])\s*:\s*([\w-]+)(\{group\})?$/;

export function parseArchitecture(source: DiagramSource) {
  const { body, title } = readStatements(source, { hasTitle: true });
  const parts = new Map<string, Part>();
  const edges: (ArchitectureEdge & { statement: Statement })[] = [];
  for (const statement of body) {
    const [, sort, id = '', icon = '', written = '', parent] = PART.exec(statement.text) ?? [];
    const edge = EDGE.exec(statement.text);
    if (sort === 'group' || sort === 'service' || sort === 'junction') {
      // A group must be declared before its members, so none can lie within itself.
      if (parts.has(id)) throw statement.error('Expecting a name that nothing else has');
      if (parent !== undefined && parts.get(parent)?.sort !== 'group')
        throw statement.error('Expecting a group that exists');
      parts.set(id, { sort, id, icon: icon.trim(), title: unquoted(written), parent });
    } else if (edge) {
      const [, from = '', fromGroup, fromSide, startArrow, text = '', endArrow, toSide, to = '', toGroup] =
        edge;
      edges.push({
        from: {
          id: from,
          side: fromSide as Side,
          isAtGroup: Boolean(fromGroup),
          hasArrow: Boolean(startArrow),
        },
        to: { id: to, side: toSide as Side, isAtGroup: Boolean(toGroup), hasArrow: Boolean(endArrow) },
        text: unquoted(text),
        statement,
      });
    } else throw statement.error();
  }
  for (const { from, to, statement } of edges)
    if ([from, to].some(({ id }) => (parts.get(id)?.sort ?? 'group') === 'group'))
      throw statement.error('Expecting two services that exist');
  return { title, parts, edges };
}
