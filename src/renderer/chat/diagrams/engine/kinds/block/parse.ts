import type { ShapeName } from '../../drawing/shapes.ts';
import { getOrAdd } from '../../getOrAdd.ts';
import type { GraphEdge } from '../../graph/graph.ts';
import { createScanner, type Scanner } from '../../source/scanner.ts';
import { readStatements, UP_TO_SEMICOLON, unquoted } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';
import { createStyleSheet } from '../../styles/authorStyles.ts';
import { takeLink } from '../flowchart/linkSyntax.ts';
import { takeBrackets, takeNode } from '../flowchart/nodeSyntax.ts';
import { type GridNode, gridNode } from './grid.ts';

export interface Block {
  id: string;
  text: string;
  shape: ShapeName | 'group';
  cell: GridNode;
}

const ARROWS: Record<string, ShapeName> = {
  right: 'arrowRight',
  left: 'arrowLeft',
  up: 'arrowUp',
  down: 'arrowDown',
  x: 'arrowX',
  y: 'arrowY',
};

export function parseBlockDiagram(source: DiagramSource) {
  const { header, body } = readStatements(source, { pattern: UP_TO_SEMICOLON });
  const styles = createStyleSheet();
  const blocks = new Map<string, Block>();
  const edges: GraphEdge[] = [];
  const root = gridNode();
  const open: GridNode[] = [];
  const container = () => open.at(-1) ?? root;
  const takeSpan = (scanner: Scanner) => Number(scanner.take(/^:(\d+)/)?.[1] ?? 1);

  function place(id: string, span: number): Block {
    return getOrAdd(blocks, id, () => {
      const cell = gridNode({ span });
      container().children.push(cell);
      return { id, text: id, shape: 'box', cell };
    });
  }

  function takeBlock(scanner: Scanner): string {
    const { id, text, shape, className } = takeNode(scanner);
    const [, arrowText, towards = ''] = scanner.take(/^<\[(.*?)\]>\((right|left|up|down|x|y)[\w, ]*\)/) ?? [];
    const block = place(id, takeSpan(scanner));
    if (className) styles.assign(id, className);
    block.text = arrowText === undefined ? (text ?? block.text) : unquoted(arrowText);
    if (block.shape !== 'group') block.shape = ARROWS[towards] ?? shape ?? block.shape;
    return id;
  }

  function readItem(scanner: Scanner): void {
    const columns = scanner.take(/^columns\s+(\d+|auto)/)?.[1];
    if (columns) container().columns = Number(columns) || 0;
    else if (scanner.take(/^space\b/))
      container().children.push(gridNode({ space: true, span: takeSpan(scanner) }));
    else if (open.length > 0 && scanner.take(/^end\b/)) open.pop();
    else if (scanner.take(/^block\b/)) {
      const id = scanner.take(/^:([\p{L}_][\p{L}\d_-]*)/u)?.[1] ?? ` ${blocks.size}`;
      if (blocks.has(id)) throw scanner.expecting('a name that no other block has');
      const text = takeBrackets(scanner)?.text ?? '';
      open.push(Object.assign(place(id, takeSpan(scanner)), { text, shape: 'group' }).cell);
    } else
      for (let from = takeBlock(scanner), link = takeLink(scanner); link; link = takeLink(scanner)) {
        const to = takeBlock(scanner);
        edges.push({ ...link, from, to });
        from = to;
      }
  }

  for (const statement of body) {
    if (styles.read(statement.text)) continue;
    const scanner = createScanner(statement);
    while (!scanner.isDone()) readItem(scanner);
  }
  if (open.length > 0 || blocks.size === 0)
    throw header.error(open.length > 0 ? "Expecting 'end'" : 'Expecting a block');
  return { root, blocks, edges, styles };
}
