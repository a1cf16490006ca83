import { isKeyOf } from '../../../../../../foundation/validate/records.ts';
import type { Direction } from '../../geometry.ts';
import { getOrAdd } from '../../getOrAdd.ts';
import { keywordOf } from '../../source/keywords.ts';
import { createScanner, type Scanner } from '../../source/scanner.ts';
import { directionOf, readStatements, unquoted } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';
import { createStyleSheet } from '../../styles/authorStyles.ts';

const SORTS = {
  requirement: 'Requirement',
  functionalrequirement: 'Functional Requirement',
  interfacerequirement: 'Interface Requirement',
  performancerequirement: 'Performance Requirement',
  physicalrequirement: 'Physical Requirement',
  designconstraint: 'Design Constraint',
  element: 'Element',
};
const FIELDS = {
  id: 'ID',
  text: 'Text',
  risk: 'Risk',
  verifymethod: 'Verification',
  type: 'Type',
  docref: 'Document',
};
const CHOICES = {
  risk: ['low', 'medium', 'high'],
  verifymethod: ['analysis', 'demonstration', 'inspection', 'test'],
};
const RELATIONS = ['contains', 'copies', 'derives', 'satisfies', 'verifies', 'refines', 'traces'] as const;

export interface Requirement {
  name: string;
  sort?: string;
  fields: [caption: string, value: string][];
}

function takeKeyword<Keyword extends string>(scanner: Scanner, keywords: readonly Keyword[]): Keyword {
  const keyword = keywordOf(/^\w*/.exec(scanner.rest())?.[0] ?? '', keywords);
  if (!keyword) throw scanner.expecting(keywords.map((word) => `'${word}'`).join(', '));
  scanner.skip(keyword.length);
  return keyword;
}

const keysOf = <Table extends object>(table: Table) =>
  Object.keys(table).filter((key) => isKeyOf(table, key));

export function parseRequirementDiagram(source: DiagramSource) {
  const styles = createStyleSheet();
  const requirements = new Map<string, Requirement>();
  const relations: { from: string; to: string; relation: (typeof RELATIONS)[number] }[] = [];
  let direction: Direction = 'TB';
  let open: Requirement | undefined;

  function takeRequirement(scanner: Scanner): Requirement {
    const name = unquoted(scanner.expect(/^(?:"[^"]+"|[^-<>{:"]+)/, 'a name')[0]);
    const classNames = scanner.take(/^:::([\w,-]+)/)?.[1];
    if (classNames) styles.assign(name, classNames);
    return getOrAdd(requirements, name, () => ({ name, fields: [] }));
  }

  function readField(scanner: Scanner, { fields }: Requirement): void {
    const field = takeKeyword(scanner, keysOf(FIELDS));
    scanner.expect(/^:/, "':'");
    fields.push([
      FIELDS[field],
      isKeyOf(CHOICES, field) ? takeKeyword(scanner, CHOICES[field]) : unquoted(scanner.rest()),
    ]);
  }

  function readRelation(scanner: Scanner): void {
    const first = takeRequirement(scanner).name;
    if (scanner.isDone()) return;
    const isBackwards = scanner.expect(/^<?-/, "'-' or '<-'")[0] === '<-';
    const relation = takeKeyword(scanner, RELATIONS);
    scanner.expect(isBackwards ? /^-/ : /^->/, isBackwards ? "'-'" : "'->'");
    const second = takeRequirement(scanner).name;
    relations.push(
      isBackwards ? { from: second, to: first, relation } : { from: first, to: second, relation },
    );
  }

  for (const statement of readStatements(source).body) {
    const scanner = createScanner(statement);
    const turned = directionOf(statement.text);
    if (open && statement.text === '}') open = undefined;
    else if (open) readField(scanner, open);
    else if (turned) direction = turned;
    else if (statement.text.endsWith('{')) {
      const sort = SORTS[takeKeyword(scanner, keysOf(SORTS))];
      open = Object.assign(takeRequirement(scanner), { sort });
    } else if (!styles.read(statement.text)) readRelation(scanner);
  }
  return { direction, requirements: [...requirements.values()], relations, styles };
}
