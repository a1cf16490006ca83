import type { ShapeName } from '../../drawing/shapes.ts';
import type { Direction } from '../../geometry.ts';
import type { GraphCluster, GraphEdge } from '../../graph/graph.ts';
import { createScanner, type Scanner } from '../../source/scanner.ts';
import {
  directionOf,
  readStatements,
  type Statement,
  UP_TO_SEMICOLON,
  unquoted,
} from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';
import { type AuthorStyle, createStyleSheet, readAuthorStyle } from '../../styles/authorStyles.ts';
import { takeLink } from './linkSyntax.ts';
import { takeNode } from './nodeSyntax.ts';

export interface Flowchart {
  direction: Direction;
  nodes: { id: string; parent: string | undefined; text: string; shape: ShapeName; style: AuthorStyle }[];
  clusters: GraphCluster[];
  edges: GraphEdge[];
}

export function parseFlowchart(source: DiagramSource): Flowchart {
  const { header, body } = readStatements(source, { pattern: UP_TO_SEMICOLON });
  const styles = createStyleSheet();
  const nodes = new Map<string, { text: string; shape: ShapeName }>();
  const clusters = new Map<string, GraphCluster>();
  const parents = new Map<string, string>();
  const edges: GraphEdge[] = [];
  const edgeIds = new Set<string>();
  const linkStyles = new Map<string, AuthorStyle>();
  const open: { cluster: GraphCluster; members: string[]; statement: Statement }[] = [];
  let direction = directionOf(header.text) ?? 'TB';

  function takeNodes(scanner: Scanner): string[] {
    const ids: string[] = [];
    do {
      const { id, text, shape, className } = takeNode(scanner);
      const known = nodes.get(id);
      nodes.set(id, { text: text ?? known?.text ?? id, shape: shape ?? known?.shape ?? 'box' });
      if (className) styles.assign(id, className);
      ids.push(id);
    } while (scanner.take(/^&/));
    open.at(-1)?.members.push(...ids);
    return ids;
  }

  function readChain(scanner: Scanner): void {
    let sources = takeNodes(scanner);
    while (!scanner.isDone()) {
      const edgeId = scanner.take(/^(\w+)@/)?.[1];
      if (edgeId) edgeIds.add(edgeId);
      const link = takeLink(scanner);
      if (!link) throw scanner.expecting('a link');
      const targets = takeNodes(scanner);
      for (const from of sources) for (const to of targets) edges.push({ ...link, from, to });
      sources = targets;
    }
  }

  function openSubgraph(statement: Statement): void {
    const written = statement.text.slice('subgraph'.length).trim();
    const [, id = unquoted(written) || ` ${clusters.size}`, title = written] =
      /^([^\s["]+)\s*\[(.*)\]$/s.exec(written) ?? [];
    const cluster = clusters.get(id) ?? { id, title: unquoted(title) };
    clusters.set(id, cluster);
    open.at(-1)?.members.push(id);
    open.push({ cluster, members: [], statement });
  }

  /** A node belongs to the subgraph that closes first among those that mention it. */
  function closeSubgraph(statement: Statement): void {
    const closed = open.pop();
    if (!closed) throw statement.error('No subgraph is open');
    const around = new Set(open.map(({ cluster }) => cluster.id));
    for (let id: string | undefined = closed.cluster.id; id !== undefined; id = parents.get(id))
      around.add(id);
    for (const id of closed.members)
      if (!parents.has(id) && !around.has(id)) parents.set(id, closed.cluster.id);
  }

  for (const statement of body) {
    const { text } = statement;
    const turned = directionOf(text);
    const [, styledLinks, linkStyle = ''] =
      /^linkStyle\s+(default|\d+(?:\s*,\s*\d+)*)\s+(.*)/.exec(text) ?? [];
    const within = open.at(-1)?.cluster;
    // A diagram runs no click actions and no edge animations.
    const isInert = /^click\s+\w/.test(text) || edgeIds.has(/^(\w+)@\{/.exec(text)?.[1] ?? '');
    if (isInert || styles.read(text)) continue;
    if (turned && within) within.direction = turned;
    else if (turned) direction = turned;
    else if (styledLinks)
      for (const index of styledLinks.split(',')) linkStyles.set(index.trim(), readAuthorStyle(linkStyle));
    else if (/^subgraph(?:\s|$)/.test(text)) openSubgraph(statement);
    else if (text === 'end') closeSubgraph(statement);
    else readChain(createScanner(statement));
  }
  if (open[0]) throw open[0].statement.error("Expecting 'end'");

  const placed = (id: string) => ({ id, parent: parents.get(id), style: styles.styleOf(id) });
  return {
    direction,
    nodes: [...nodes].filter(([id]) => !clusters.has(id)).map(([id, node]) => ({ ...node, ...placed(id) })),
    clusters: [...clusters].map(([id, cluster]) => ({ ...cluster, ...placed(id) })),
    edges: edges.map((edge, index) => ({
      ...edge,
      style: { ...linkStyles.get('default'), ...linkStyles.get(String(index)) },
    })),
  };
}
