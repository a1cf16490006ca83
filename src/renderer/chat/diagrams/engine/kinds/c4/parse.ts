import type { GraphCluster, GraphEdge } from '../../graph/graph.ts';
import { readStatements, type Statement } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';
import { type AuthorStyle, readAuthorStyle } from '../../styles/authorStyles.ts';
import { type Call, readCall, STATEMENT } from './calls.ts';

export interface C4Element {
  id: string;
  parent: string | undefined;
  sort: string;
  form: 'box' | 'person' | 'database' | 'queue';
  isExternal: boolean;
  name: string;
  technology: string;
  description: string;
  style: AuthorStyle;
}

export interface C4Diagram {
  title: string | undefined;
  elements: C4Element[];
  clusters: GraphCluster[];
  edges: GraphEdge[];
}

const ELEMENT = /^(Person|System|Container|Component)(Db|Queue)?(_Ext)?$/;
const BOUNDARY = /^(?:(?:(Enterprise|System|Container)_)?Boundary|(?:Deployment_)?Node(?:_[LR])?)$/;
const RELATION = /^(Bi)?Rel(Index|_\w+)?$/;
/** Legends, tags and hints for a manual layout. */
const WITHOUT_EFFECT = /^(?:Add\w+Tag|UpdateLayoutConfig|Lay_\w+|LAYOUT_\w+|SHOW_\w+|HIDE_\w+)$/;
const FORMS: Record<string, C4Element['form']> = { Db: 'database', Queue: 'queue' };

export function parseC4Diagram(source: DiagramSource): C4Diagram {
  const { header, body, title } = readStatements(source, { pattern: STATEMENT, hasTitle: true });
  const isNumbered = /^c4dynamic/i.test(header.text);
  const elements = new Map<string, Omit<C4Element, 'style'>>();
  const clusters = new Map<string, GraphCluster>();
  const relations: { from: string; to: string; edge: GraphEdge; statement: Statement }[] = [];
  const styles = new Map<string, AuthorStyle>();
  const open: { id: string; statement: Statement }[] = [];

  function addElement({ argument }: Call, [, sort = '', form = '', external]: RegExpExecArray): void {
    const hasTechnology = sort === 'Container' || sort === 'Component';
    const id = argument(0, 'alias');
    elements.set(id, {
      id,
      parent: open.at(-1)?.id,
      sort,
      form: sort === 'Person' ? 'person' : (FORMS[form] ?? 'box'),
      isExternal: external !== undefined,
      name: argument(1, 'label') || id,
      technology: hasTechnology ? argument(2, 'techn') : '',
      description: argument(hasTechnology ? 3 : 2, 'descr'),
    });
  }

  function openBoundary({ argument }: Call, [, sort]: RegExpExecArray, statement: Statement): void {
    const id = argument(0, 'alias');
    if (clusters.has(id)) throw statement.error('Expecting a name that no other boundary has');
    const type = sort ?? argument(2, 'type');
    const title = `${argument(1, 'label') || id}${type && ` [${type}]`}`;
    clusters.set(id, { id, parent: open.at(-1)?.id, title });
    open.push({ id, statement });
  }

  function addRelation({ argument }: Call, [, both, variant]: RegExpExecArray, statement: Statement): void {
    const first = variant === 'Index' ? 1 : 0;
    const [from, to] = [argument(first, 'from'), argument(first + 1, 'to')];
    const technology = argument(first + 3, 'techn');
    const text = `${argument(first + 2, 'label')}${technology && `\n[${technology}]`}`;
    // The layout runs downwards, so an edge that points up starts at its target.
    const pointsUp = variant === '_U' || variant === '_Up';
    const isTurned = pointsUp || variant === '_Back';
    const edge: GraphEdge = {
      ...(pointsUp ? { from: to, to: from } : { from, to }),
      text: isNumbered ? `${relations.length + 1}: ${text}` : text,
      start: both || isTurned ? 'arrow_point' : 'none',
      end: isTurned && !both ? 'none' : 'arrow_point',
    };
    relations.push({ from, to, edge, statement });
  }

  for (const statement of body) {
    if (statement.text === '}') {
      if (!open.pop()) throw statement.error('No boundary is open');
      continue;
    }
    const call = readCall(statement);
    const { name, argument } = call;
    const [element, boundary, relation] = [ELEMENT, BOUNDARY, RELATION].map((form) => form.exec(name));
    if (element) addElement(call, element);
    else if (boundary) openBoundary(call, boundary, statement);
    else if (relation) addRelation(call, relation, statement);
    else if (name === 'UpdateRelStyle')
      styles.set(
        `${argument(0, 'from')} ${argument(1, 'to')}`,
        readAuthorStyle(`stroke:${argument(3, 'lineColor')}`),
      );
    else if (name === 'UpdateElementStyle' || name === 'UpdateBoundaryStyle')
      styles.set(
        argument(0, 'elementName'),
        readAuthorStyle(
          `fill:${argument(1, 'bgColor')};color:${argument(2, 'fontColor')};stroke:${argument(3, 'borderColor')}`,
        ),
      );
    else if (!WITHOUT_EFFECT.test(name)) throw statement.error();
  }
  const unclosed = open.at(-1);
  if (unclosed) throw unclosed.statement.error("Expecting '}'");

  const styleOf = (id: string) => styles.get(id) ?? {};
  return {
    title,
    elements: [...elements.values()]
      .filter(({ id }) => !clusters.has(id))
      .map((element) => ({ ...element, style: styleOf(element.id) })),
    clusters: [...clusters.values()].map((cluster) => ({ ...cluster, style: styleOf(cluster.id) })),
    edges: relations.map(({ from, to, edge, statement }) => {
      const isKnown = (id: string) => elements.has(id) || clusters.has(id);
      if (!isKnown(from) || !isKnown(to)) throw statement.error('Expecting two elements that exist');
      return { ...edge, style: styleOf(`${from} ${to}`) };
    }),
  };
}
