import { escapeMarkup } from '../../../foundation/escapeMarkup.ts';
import { paintScenery } from './scenery.ts';
import { zipOf } from './zip.ts';

// Files large enough to put a viewer to the test. Each is made when somebody asks for it.

const XML = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';
const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const PACKAGE = 'http://schemas.openxmlformats.org/package/2006';

const contentTypes = (types: Readonly<Record<string, string>>) =>
  `${XML}<Types xmlns="${PACKAGE}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/><Default Extension="jpeg" ContentType="image/jpeg"/>${Object.entries(
    types,
  )
    .map(
      ([part, type]) =>
        `<Override PartName="${part}" ContentType="application/vnd.openxmlformats-officedocument.${type}+xml"/>`,
    )
    .join('')}</Types>`;

const relationships = (targets: readonly (readonly [kind: string, target: string])[]) =>
  `${XML}<Relationships xmlns="${PACKAGE}/relationships">${targets
    .map(
      ([kind, target], index) =>
        `<Relationship Id="r${index + 1}" Type="${OFFICE}/${kind}" Target="${target}"${kind === 'hyperlink' ? ' TargetMode="External"' : ''}/>`,
    )
    .join('')}</Relationships>`;

const MILLS = ['Aldermill', 'Stowe & Bell', 'Tern Paper', 'Hollins'];
const PAPERS = ['Recycled board, grey', 'Cotton board', 'Smooth white', 'Off-cuts, mixed', 'Newsprint'];

/** A workbook of three sheets. The first has `rowCount` rows. */
export function makeWorkbook(rowCount: number): Buffer {
  const cell = (value: string | number) =>
    typeof value === 'number'
      ? `<c s="1"><v>${value}</v></c>`
      : `<c t="inlineStr"><is><t>${escapeMarkup(value)}</t></is></c>`;
  const sheet = (rows: Iterable<readonly (string | number)[]>, ref: string) => {
    const body = Array.from(rows, (row) => `<row>${row.map(cell).join('')}</row>`).join('');
    return `${XML}<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><dimension ref="${ref}"/><sheetData>${body}</sheetData></worksheet>`;
  };
  function* quotes() {
    yield ['Mill', 'Paper', 'Weight', 'Sheets', 'Per sheet', 'Total', 'Delivery', 'Note'];
    for (let row = 0; row < rowCount; row++) {
      const [sheets, price] = [((row * 37) % 40) * 50 + 50, ((row * 13) % 120) / 100 + 0.02];
      yield [
        MILLS[row % MILLS.length]!,
        PAPERS[row % PAPERS.length]!,
        `${((row * 7) % 30) * 10 + 80} g`,
        sheets,
        price,
        Math.round(sheets * price * 100) / 100,
        `${(row % 28) + 1} Jan`,
        row % 9 === 0 ? 'Samples are on your desk' : '',
      ];
    }
  }
  const names = ['Quotes', 'Orders since 2021', 'Addresses'];
  const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
  return zipOf({
    '[Content_Types].xml': contentTypes({
      '/xl/workbook.xml': 'spreadsheetml.sheet.main',
      '/xl/styles.xml': 'spreadsheetml.styles',
      ...Object.fromEntries(
        names.map((_, index) => [`/xl/worksheets/sheet${index + 1}.xml`, 'spreadsheetml.worksheet']),
      ),
    }),
    '_rels/.rels': relationships([['officeDocument', 'xl/workbook.xml']]),
    'xl/workbook.xml': `${XML}<workbook xmlns="${main}" xmlns:r="${OFFICE}"><sheets>${names
      .map((name, index) => `<sheet name="${name}" sheetId="${index + 1}" r:id="r${index + 1}"/>`)
      .join('')}</sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': relationships([
      ...names.map((_, index) => ['worksheet', `worksheets/sheet${index + 1}.xml`] as const),
      ['styles', 'styles.xml'],
    ]),
    'xl/styles.xml': `${XML}<styleSheet xmlns="${main}"><cellXfs count="2"><xf numFmtId="0"/><xf numFmtId="4" applyNumberFormat="1"/></cellXfs></styleSheet>`,
    'xl/worksheets/sheet1.xml': sheet(quotes(), `A1:H${rowCount + 1}`),
    'xl/worksheets/sheet2.xml': sheet(
      [
        ['Year', 'Orders'],
        [2021, 118],
        [2022, 204],
      ],
      'A1:B3',
    ),
    'xl/worksheets/sheet3.xml': sheet([], 'A1'),
  });
}

/** Minutes of a meeting, with a picture, a table, a list and a link. */
export async function makeMinutes(): Promise<Buffer> {
  const run = (words: string, look = '') =>
    `<w:r><w:rPr>${look}</w:rPr><w:t xml:space="preserve">${words}</w:t></w:r>`;
  const paragraph = (content: string, style = '') => `<w:p><w:pPr>${style}</w:pPr>${content}</w:p>`;
  const heading = (words: string, level: number) =>
    paragraph(run(words), `<w:pStyle w:val="Heading${level}"/>`);
  const row = (...cells: string[]) =>
    `<w:tr>${cells.map((cell) => `<w:tc>${paragraph(run(cell))}</w:tc>`).join('')}</w:tr>`;
  const picture =
    '<w:r><w:drawing><wp:inline><wp:docPr id="1" name="Bay" descr="The bay in the morning"/><a:graphic><a:graphicData><pic:pic><pic:blipFill><a:blip r:embed="r2"/></pic:blipFill></pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>';
  const body = [
    heading('Minutes, 4 December', 1),
    paragraph(
      run('Present: ') + run('Ada, Tomas, Ines', '<w:b/>') + run('. The print fair takes place on the quay.'),
    ),
    paragraph(picture),
    heading('What was agreed', 2),
    `<w:tbl>${row('Who', 'What', 'Until')}${row('Tomas', 'Orders the paper', '9 January')}${row('Ines', 'Draws the map of the stalls', '12 January')}</w:tbl>`,
    ...Array.from({ length: 200 }, (_, index) =>
      paragraph(
        run(
          `Point ${index + 1}. The tide decides when the stalls can be set up, so the list begins at low water.`,
        ),
      ),
    ),
    paragraph(`<w:hyperlink r:id="r1">${run('The fair’s page')}</w:hyperlink>`),
  ];
  return zipOf({
    '[Content_Types].xml': contentTypes({ '/word/document.xml': 'wordprocessingml.document.main' }),
    '_rels/.rels': relationships([['officeDocument', 'word/document.xml']]),
    'word/_rels/document.xml.rels': relationships([
      ['hyperlink', 'https://example.com/fair'],
      ['image', 'media/bay.jpeg'],
    ]),
    'word/media/bay.jpeg': await paintScenery({ width: 960, height: 480, daytime: 0.3 }),
    'word/document.xml': `${XML}<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main" xmlns:r="${OFFICE}" xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:pic="http://schemas.openxmlformats.org/drawingml/2006/picture"><w:body>${body.join('')}</w:body></w:document>`,
  });
}

const STEPS = [
  'A radiator that stays cold at the top holds air. Do this with the heating off,',
  'and begin on the lowest floor.',
  '',
  '1. Hold a cloth under the valve.',
  '2. Turn the key half a turn to the left. Air hisses out.',
  '3. Close the valve as soon as water comes.',
  '4. Look at the gauge of the boiler. Below 1.0 bar, top it up.',
];

/** A manual of `pageCount` pages, each with a drawing. */
export function makeManual(pageCount: number): Buffer {
  const pages = Array.from({ length: pageCount }, (_, index) => {
    const fins = Array.from({ length: 10 }, (_fin, fin) => `${120 + fin * 36} 420 28 120 re B`);
    const lines = STEPS.map((line) => `(${line}) Tj T*`);
    return [
      `BT /F1 10 Tf 0.5 g 64 730 Td (Boiler manual, page ${index + 1}) Tj ET`,
      `BT /F2 20 Tf 0 g 64 690 Td (${index + 1} Letting air out of a radiator) Tj ET`,
      `q 0.95 0.93 0.9 rg 0.2 0.25 0.3 RG 2 w ${fins.join(' ')} Q`,
      `BT /F1 12 Tf 0 g 20 TL 64 380 Td ${lines.join(' ')} ET`,
      'BT /F1 12 Tf 0.1 0.3 0.7 rg 64 60 Td (The maker) Tj 200 0 Td (To the last page) Tj ET',
    ].join('\n');
  });
  const link = (left: number, target: string) =>
    `<</Type/Annot/Subtype/Link/Border[0 0 0]/Rect[${left} 55 ${left + 95} 75]${target}>>`;
  const links = [
    link(64, '/A<</S/URI/URI(https://example.com/radiators)>>'),
    link(264, `/Dest[${3 + 2 * pageCount} 0 R/XYZ 0 720 0]`),
  ];
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pageCount}/Kids[${pages.map((_, index) => `${5 + 2 * index} 0 R`).join(' ')}]>>`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica-Bold>>',
    ...pages.flatMap((page, index) => [
      `<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Resources<</Font<</F1 3 0 R/F2 4 0 R>>>>/Annots[${links.join('')}]/Contents ${6 + 2 * index} 0 R>>`,
      `<</Length ${page.length}>>stream\n${page}\nendstream`,
    ]),
  ];
  let file = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    const at = file.length;
    file += `${index + 1} 0 obj${object}endobj\n`;
    return `${String(at).padStart(10, '0')} 00000 n \n`;
  });
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  return Buffer.from(
    `${file}${table}trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF`,
    'latin1',
  );
}

/** Readings of a tide gauge, about `byteCount` bytes long. */
export function makeReadings(byteCount: number): Buffer {
  const readings = Array.from({ length: Math.ceil(byteCount / 97) }, (_, index) => ({
    at: new Date(Date.UTC(2026, 0, 1) + index * 60_000).toISOString(),
    metres: Math.round(400 + 300 * Math.sin(index / 118)) / 100,
    gauge: { name: 'Harbour wall', works: index % 97 !== 0 },
  }));
  const days = [
    { day: '2027-01-09', high: 7.1, low: 1.3 },
    { day: '2027-01-10', high: 7.3, low: 1.1 },
  ];
  const note = 'Heights are above the chart’s datum. '.repeat(12).trim();
  return Buffer.from(JSON.stringify({ harbour: 'Tenby', metres: true, note, days, readings }));
}

export const makeGuide = (sectionCount: number): string =>
  [
    '# A guide to the harbour',
    'Read it **before** the tide turns. See [the times](https://example.com/tides) and the note[^1].',
    ...Array.from({ length: sectionCount }, (_, index) =>
      [
        `## ${index + 1}. Berth ${index + 1}`,
        'Boats lie two abreast here, so the outer one leaves *first*. Mind the steps at low water, and keep the ladder free.',
        '- [x] ropes\n- [ ] fenders\n- [ ] a lamp',
        '| Tide | Depth |\n| --- | ---: |\n| low | 1.3 m |\n| high | 7.1 m |',
        '```js\nconst depth = tide === "low" ? 1.3 : 7.1;\n```',
      ].join('\n\n'),
    ),
    '[^1]: Times are those of the harbour wall.',
  ].join('\n\n');

export const makeLog = (lineCount: number): string =>
  Array.from({ length: lineCount }, (_, index) => {
    const at = `${String(6 + (Math.floor(index / 60) % 12)).padStart(2, '0')}:${String(index % 60).padStart(2, '0')}`;
    return `${at} plate ${(index % 7) + 1} in, proof ${index + 1} pulled${index % 50 === 0 ? ', register off by 0.4 mm' : ''}\n`;
  }).join('');
