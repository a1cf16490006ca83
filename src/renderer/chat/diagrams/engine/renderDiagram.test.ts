import { expect, test } from 'vitest';
import { attemptSync } from '../../../../foundation/attemptSync.ts';
import { diagramSamples } from '../../../../local-cloud/scripted-bot/scripts/diagramSamples.ts';
import { renderDiagram } from './renderDiagram.ts';
import { TrelkSyntaxError } from './source/syntaxError.ts';

const render = (code: string) =>
  renderDiagram({ code, fontFamily: 'sans-serif' }, { width: (text) => text.length * 7 });

function svgOf(code: string): string {
  const result = render(code);
  if (result.kind !== 'rendered') throw new Error(`Fell back: ${result.reason}`);
  expect(result.size.width * result.size.height).toBeGreaterThan(0);
  return result.svg;
}

const textsOf = (code: string) =>
  [...svgOf(code).matchAll(/<text[^>]*>(.*?)<\/text>/g)].map(([, inner = '']) =>
    inner.replace(/<[^>]*>/g, '').replace(/&#(\d+);/g, (_, code) => String.fromCharCode(Number(code))),
  );

test.each([
  ['graph LR; A-->B & C; B-. maybe .->C', ['A', 'B', 'C', 'maybe']],
  [
    'flowchart TD\n A["a [b]; c"] -->|"x|y"| B(f(x)) --- C[/api/users] %% why\n D@{ shape: cyl, label: "db" }',
    ['a [b]; c', 'f(x)', '/api/users', 'db', 'x|y'],
  ],
  [
    'flowchart TD\n A["`**bold** #quot;q#quot;`"] --> __proto__ --> constructor',
    ['bold "q"', '__proto__', 'constructor'],
  ],
  [
    'flowchart LR\n subgraph one\n a-->b\n end\n subgraph two\n c\n subgraph none\n end\n end\n b-->c\n x-->one\n one-->two\n a-->one',
    ['one', 'two', 'none', 'a', 'b', 'c', 'x'],
  ],
  ['flowchart TD\n subgraph a\n b\n end\n subgraph b\n a\n end', ['a', 'b']],
  [
    'sequenceDiagram\n participant w as Web\n w->>api-x-1: GET /a; then b\n create participant Z\n api-x-1--xZ: hi',
    ['Web', 'api-x-1', 'Z', 'GET /a; then b', 'hi'],
  ],
  [
    'stateDiagram-v2\n state "On air" as On {\n A\n --\n B\n }\n note left of On\n  two\n  lines\n end note',
    ['On air', 'A', 'B', 'two', 'lines'],
  ],
  [
    'classDiagram\n class Box~T~ {\n ~List~List~data~~ all\n }\n Box --o owner',
    ['Box<T>', '~List<List<data>> all', 'owner'],
  ],
  [
    'erDiagram\n A only one to zero or more B : has\n B { decimal(10, 2) price PK, FK }',
    ['A', 'B', 'price', 'decimal(10, 2)', 'PK, FK', 'has'],
  ],
  ['packet\n+2: "A"\n2-33: "B"', ['A', 'B', 'B', '0', '2', '31', '32']],
  [
    'quadrantChart\nx-axis Low --> "High: 1"\nquadrant-2 Do\nA b:::c: [.5, 1] radius: 4\nclassDef c color: red',
    ['Low', 'High: 1', 'Do', 'A b'],
  ],
  ['classDiagram\n class Box\n note for Box "two\n lines"\n Box : size', ['Box', 'size', 'two', 'lines']],
  ['sequenceDiagram\n A->>B: one\n and two', ['A', 'B', 'one and two']],
  [
    'xychart\nx-axis Month of year [a]\ny-axis Sales 2024 0 --> 1\nbar [1]',
    ['Month of year', 'a', 'Sales 2024', '0', '0.2', '0.4', '0.6', '0.8', '1'],
  ],
  [
    'xychart\nx-axis n [a, "b c"]\ny-axis 0 --> 2\nline [+1, .5 "low"]\nbar g {"s": [1,\n2], t: [-1]}',
    ['n', 'a', 'b c', '0', '0.5', '1', '1.5', '2', 'low', 's', 't'],
  ],
  [
    "kanban\n Todo\n  [Write (it)]\n x[In hand]\n  y[a]@{ ticket: T-1,\n priority: 'High' }",
    ['Todo', 'Write (it)', 'In hand', 'a', 'T-1 · High'],
  ],
  [
    'gitGraph TB:\ncommit id:"a b" tag: "v1"\nbranch "cherry-pick" order: 1\ncommit "msg" id: x\nswitch main\ncherry-pick id: "x"',
    ['a b', 'v1', 'msg', 'cherry-pick', 'main', 'cherry-pick: x'],
  ],
  [
    'C4Context\nPerson(a, "A, (b)", $descr="d")\nSystem_Boundary(x, "X"){\nContainerDb(b, B, , "e")\n}\nRel_U(a, b, "uses", "T")',
    ['A, (b)', '[Person]', 'd', 'X [System]', 'B', '[Container]', 'e', 'uses', '[T]'],
  ],
  [
    'architecture-beta\ngroup g(cloud)[G 1]\nservice a("A:1")[One] in g\njunction j\na{group}:R -[via]-> L:j',
    ['G 1', 'A:1', 'One', 'via'],
  ],
  ['mindmap\nA\n ::icon(fa fa-book)\n B\n ::icon(mdi mdi-no-such)', [' A', 'B']],
  ['requirementDiagram\nelement a_b {\ntype: "**x** y"\n}', ['«Element»', 'a_b', 'Type', 'x y']],
  ['---\nconfig: {treemap: {valueFormat: "$,.1f"}}\n---\ntreemap\n"A": 1234', ['A', '$1,234.0']],
  ['---\ntitle: Plan\n---\nSANKEY\n  "a, ""b""",c,10 kg\n', ['Plan', 'a, "b"  10', 'c  10']],
])('%j shows its texts', (code, texts) => {
  expect(textsOf(code).sort()).toEqual(texts.toSorted());
});

test.each([
  [
    '---\ntitle: x\n---\n%% note\n%%{init: {}}%%\nflowchart TD\r\n  A --> B\r\n  B --> ?',
    8,
    9,
    'Expecting a node\n  B --> ?',
  ],
  ['flowchart TD\n A[<b class=x>y</b>] ?', 2, 22, 'Expecting a link\n A[<b class=x>y</b>] ?'],
  ['%% first\nsankey-beta\nA,B,ten', 3, 5, 'Expecting a number'],
  ['sankey-beta\nA,B', 2, 4, "Expecting 'COMMA', 'NEWLINE', 'EOF', got 'END_OF_RECORDS'"],
  ['sankey-beta\nA\u0001,B,1', 2, 1, 'Invalid XML character in node name'],
  ['sankey-beta\nA,B,1\nB,A,1', 1, 1, 'circle'],
  ['radar-beta\naxis a\nmax 1.5.2', 3, 5, 'Unexpected character'],
  ['packet\n0-3: "A"\n5: "B"', 3, 1, 'Expecting bit 4'],
  ['xychart\nbar [1, two]', 2, 9, 'Expecting a number'],
  ['gitGraph\ncommit\nbranch b\ncheckout c', 4, 10, 'Expecting a branch that exists'],
  ['gitGraph\ncommit\nbranch b\nmerge main', 4, 7, 'Expecting another branch'],
  ['C4Context\nSystem(a, "A")\nRel(a, b, "uses")', 3, 1, 'Expecting two elements'],
  ['architecture-beta\nservice a\na:R -- L:b', 3, 1, 'Expecting two services'],
  ['gantt\na :a, after b, 1d\nb :b, after a, 1d', 2, 1, 'depends on itself'],
  ['sequenceDiagram\nloop\nA->>B: hi', 2, 1, "Expecting 'end'"],
  ['---\n: [\n---\npie', 1, 0, 'Front matter is not valid YAML.'],
])('%j fails at line %i, column %i of its source', (code, line, column, message) => {
  expect(() => render(code)).toThrow(
    expect.objectContaining({
      code: 'syntax',
      details: expect.objectContaining({ line, column }),
      message: expect.stringContaining(message),
    }),
  );
});

test('an unknown kind, and a drawing too large for the page, fall back', () => {
  expect(render('zenuml\nA.b()')).toMatchObject({ reason: 'unsupported-type' });
  expect(render(`sequenceDiagram\n${'A->>B: hi\n'.repeat(2000)}`)).toMatchObject({ reason: 'too-large' });
});

const PLAIN_TAG = /^<\/?(?:svg|g|path|rect|circle|text|tspan)(?: [\w:-]+="[^"<>]*")*\/?>$/;

/** A cluster's id is the author's, and stands escaped in an attribute that nothing reads. */
const unsafeTagsOf = (svg: string) =>
  (svg.match(/<[^>]*>/g) ?? []).filter(
    (tag) => !PLAIN_TAG.test(tag) || /evil|href| on\w+=|url\(/.test(tag.replace(/ data-id="[^"]*"/, '')),
  );

test('nothing that an author writes can run, load or link', () => {
  const svg = svgOf(`%%{init: {"themeCSS": "*{background:url(https://evil.test)}", "fontFamily": "evil"}}%%
flowchart LR
  subgraph s'><script> [</text><image href=x onerror=alert>]
  A["<img src=x onerror='alert(1)'> #60;script#62; <a href='https://x.test'>go</a>"] -->|"<svg onload=alert(1)>"| B@{ img: "https://evil.test/a.png" }
  end
  click B "javascript:alert(1)"
  style A fill:url(//evil.test/x),stroke:red" onclick="evil(),stroke-width:u\\72l(evil),background:evil,opacity:var(--evil)
  linkStyle 0 stroke-width:1px) ,background:url(//evil.test),opacity:image-set(evil)`);
  expect(unsafeTagsOf(svg)).toEqual([]);
});

test.each(Object.entries(diagramSamples))('no word of a %s can become markup or an address', (_, code) => {
  const drawings = [...code.matchAll(/[\w#]+/g)].flatMap(({ 0: word, index }) =>
    ['<evil>', 'url(evil)'].flatMap((hostile) => {
      const attempt = attemptSync(() =>
        render(code.slice(0, index) + hostile + code.slice(index + word.length)),
      );
      return attempt.ok && attempt.value.kind === 'rendered' ? attempt.value.svg : [];
    }),
  );
  expect(drawings).not.toEqual([]);
  expect(drawings.flatMap(unsafeTagsOf)).toEqual([]);
});

test.each(Object.entries(diagramSamples))(
  'a %s is drawn, and when cut off anywhere, it is drawn or reports a syntax error',
  (_, code) => {
    svgOf(code);
    for (let end = 1; end < code.length; end += 3) {
      const attempt = attemptSync(() => render(code.slice(0, end)));
      if (!attempt.ok) expect(attempt.error, code.slice(0, end)).toBeInstanceOf(TrelkSyntaxError);
      else if (attempt.value.kind === 'rendered')
        expect(attempt.value.size.width + attempt.value.size.height, code.slice(0, end)).toBeLessThan(3000);
    }
  },
);
