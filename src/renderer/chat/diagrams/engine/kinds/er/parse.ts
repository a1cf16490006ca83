import type { MarkerKind } from '../../drawing/markers.ts';
import type { Direction } from '../../geometry.ts';
import { getOrAdd } from '../../getOrAdd.ts';
import type { GraphEdge } from '../../graph/graph.ts';
import { createScanner, type Scanner } from '../../source/scanner.ts';
import { directionOf, readStatements, unquoted } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';
import { createStyleSheet } from '../../styles/authorStyles.ts';
import { withGenerics } from '../class/parse.ts';

export interface Entity {
  id: string;
  name: string;
  attributes: { type: string; name: string; keys: string; comment: string }[];
}

/** An entity with its attributes is one statement. The brace of a cardinality opens none. */
const STATEMENT = /[^{\n]*(?<![-.][|o])\{(?:"[^"]*"|[^"}])*\}|.+/g;
const WORD = /^(?:\([^)]*\)|[^\s"}(])+/;

const CARDINALITIES: [RegExp, MarkerKind][] = [
  [/^(?:\|o|o\||one or zero|zero or one)/, 'zero_or_one'],
  [/^(?:\}\||\|\{|one or more|one or many|many\(1\)|1\+)/, 'one_or_more'],
  [/^(?:\}o|o\{|zero or more|zero or many|many\(0\)|many|0\+)/, 'zero_or_more'],
  [/^(?:\|\||only one|one|1)/, 'one'],
];

function takeCardinality(scanner: Scanner): MarkerKind {
  const found = CARDINALITIES.find(([pattern]) => scanner.take(pattern));
  if (!found) throw scanner.expecting('a cardinality');
  return found[1];
}

export function parseEntityDiagram(source: DiagramSource) {
  const styles = createStyleSheet();
  const entities = new Map<string, Entity>();
  const edges: GraphEdge[] = [];
  let direction: Direction = 'TB';

  function takeEntity(scanner: Scanner): Entity {
    const id = unquoted(
      scanner.expect(/^(?:"[^"]+"|[\p{L}\p{N}_]+(?:[-.][\p{L}\p{N}_]+)*)/u, 'an entity')[0],
    );
    const entity = getOrAdd(entities, id, () => ({ id, name: id, attributes: [] }));
    entity.name = unquoted(scanner.take(/^\[([^\]]+)\]/)?.[1] ?? entity.name);
    const classNames = scanner.take(/^:::([\w,-]+)/)?.[1];
    if (classNames) styles.assign(id, classNames);
    return entity;
  }

  function readStatement(scanner: Scanner): void {
    const entity = takeEntity(scanner);
    if (scanner.isDone()) return;
    if (scanner.take(/^\{/)) {
      while (!scanner.take(/^\}/))
        entity.attributes.push({
          type: withGenerics(scanner.expect(WORD, "a type or '}'")[0]),
          name: scanner.expect(WORD, 'the name of an attribute')[0],
          keys: scanner.take(/^[PFU]K(?:[ ,]+[PFU]K)*\b/)?.[0] ?? '',
          comment: scanner.take(/^"([^"]*)"/)?.[1] ?? '',
        });
      return;
    }
    const start = takeCardinality(scanner);
    const [line] = scanner.expect(/^(?:[-.]{2}|optionally to|to)/, "'--' or '..'");
    const end = takeCardinality(scanner);
    const to = takeEntity(scanner).id;
    const text = unquoted(scanner.expect(/^(?::(.*))?$/, "':'")[1] ?? '');
    edges.push({
      from: entity.id,
      to,
      start,
      end,
      text,
      line: line === '--' || line === 'to' ? 'solid' : 'dotted',
    });
  }

  for (const statement of readStatements(source, { pattern: STATEMENT }).body) {
    const turned = directionOf(statement.text);
    if (turned) direction = turned;
    else if (/[{|]/.test(statement.text) || !styles.read(statement.text))
      readStatement(createScanner(statement));
  }
  return { direction, entities: [...entities.values()], edges, styles };
}
