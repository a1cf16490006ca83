import { syntaxErrorAt } from '../../source/syntaxError.ts';
import { NOT_XML } from '../../svgWriter.ts';
import { type SankeyToken, type SankeyTokenKind, tokenizeSankey } from './tokenize.ts';

export interface SankeyBuilder<Node> {
  findOrCreateNode(name: string): Node;
  addLink(source: Node, target: Node, value: number): void;
}

export function parseSankey<Node>(text: string, builder: SankeyBuilder<Node>): void {
  // Blanks around records and quotes mean nothing, and nearly every author writes some.
  const tokens = tokenizeSankey(text.replace(/^\s+/, (lead) => '\n'.repeat(lead.length))).filter(
    (token) => token.kind !== 'NON_ESCAPED_TEXT' || token.text.trim() !== '',
  );
  let position = 0;
  const errorAt = (start: number, reason: string) => syntaxErrorAt({ type: 'sankey', text }, start, reason);
  const isAt = (kind: SankeyTokenKind) => tokens[position]?.kind === kind;
  const take = (kind: SankeyTokenKind) => (isAt(kind) ? tokens[position++] : undefined);

  function expect(kind: SankeyTokenKind, expected = `'${kind}'`): SankeyToken {
    const token = take(kind);
    if (token) return token;
    const found = tokens[isAt('INVALID') ? position - 1 : position]?.kind ?? 'INVALID';
    throw errorAt(tokens[position]?.start ?? text.length, `Expecting ${expected}, got '${found}'`);
  }

  function takeField(): SankeyToken {
    if (!take('DQUOTE')) return expect('NON_ESCAPED_TEXT', "'DQUOTE', 'NON_ESCAPED_TEXT'");
    const field = expect('ESCAPED_TEXT');
    expect('DQUOTE');
    return field;
  }

  function takeName(): string {
    const field = takeField();
    if (NOT_XML.test(field.text)) throw errorAt(field.start, 'Invalid XML character in node name');
    expect('COMMA', "'COMMA', 'NEWLINE', 'EOF'");
    return field.text.trim().replaceAll('""', '"');
  }

  function takeLineBreaks(): boolean {
    const before = position;
    while (isAt('NEWLINE')) position++;
    return position > before;
  }

  takeLineBreaks();
  expect('SANKEY');
  expect('NEWLINE');
  takeLineBreaks();
  do {
    const [source, target, field] = [takeName(), takeName(), takeField()];
    const value = Number.parseFloat(field.text);
    if (!Number.isFinite(value)) throw errorAt(field.start, 'Expecting a number');
    builder.addLink(builder.findOrCreateNode(source), builder.findOrCreateNode(target), value);
  } while (takeLineBreaks() && !isAt('END_OF_RECORDS'));
  take('END_OF_RECORDS');
  expect('EOF', "'NEWLINE', 'EOF'");
}
