import { utils, write } from '@e965/xlsx';
import { expect, test, vi } from 'vitest';
import { UnpackedTooLarge, unpackZip } from '../unpacking/unpackZip.ts';
import { delimiterOf, readDelimited } from './delimited.ts';
import { type GridCell, nextGridCell, textOfRange } from './gridSelection.ts';
import { layoutSheetGrid } from './layout.ts';
import { loadSheets } from './loadSheets.ts';
import { readInSteps, type SheetReply, type SheetRequest } from './readInSteps.ts';
import { openSpreadsheet, readSpreadsheetSheets } from './readSheets.ts';
import { createSheetFind } from './sheetFind.ts';

test.each([
  [
    'a,b\r\n1,2\r\n',
    ',',
    [
      ['a', 'b'],
      ['1', '2'],
    ],
  ],
  [
    'a;b,c\n"1;""x""\ny";2',
    ';',
    [
      ['a', 'b,c'],
      ['1;"x"\ny', '2'],
    ],
  ],
  ['name\n5" pipe\n', ',', [['name'], ['5" pipe']]],
  ['a|b|\n\n1|2|"open', '|', [['a', 'b', ''], [''], ['1', '2', 'open']]],
  [
    'May, 2026\nDay;Sum\n1.5.;2,50\n2.5.;1,50',
    ';',
    [['May, 2026'], ['Day', 'Sum'], ['1.5.', '2,50'], ['2.5.', '1,50']],
  ],
  [
    'id,text\n1,"a; b\nc; d\ne; f"',
    ',',
    [
      ['id', 'text'],
      ['1', 'a; b\nc; d\ne; f'],
    ],
  ],
])('%j is read cell by cell', (text, delimiter, rows) => {
  expect(readDelimited(text, delimiter, 99)).toEqual({ rows, totalRows: rows.length });
  expect(delimiterOf(text, 'a.csv')).toBe(delimiter);
});

test('rows beyond the limit are only counted', async () => {
  const text = `n\n${'"1\n2",3\n'.repeat(40)}`;
  const [sheet] = await readSpreadsheetSheets(new TextEncoder().encode(text), 'a.csv', 10);
  expect(sheet).toMatchObject({ name: 'Sheet 1', totalRows: 41, rows: { length: 10 } });
});

test('a CSV file in an old encoding keeps its accented letters', async () => {
  const [sheet] = await readSpreadsheetSheets(new Uint8Array([0x4a, 0xf6, 0x72, 0x67]), 'a.csv', 9);
  expect(sheet?.rows).toEqual([['Jörg']]);
});

test.each(['A1:B002', 'A1:B999'])(
  'a sheet with the wrong size %s still shows all rows, including errors and full years',
  async (claim) => {
    const sheet = utils.aoa_to_sheet([
      ['Born', 'Share'],
      [{ t: 'n', v: 42_888, z: 'm/d/yy' }],
      [null, { t: 'e', v: 0x2a }],
      ...Array.from({ length: 400 }, (_, row) => [`row ${row}`]),
    ]);
    const book = utils.book_new();
    utils.book_append_sheet(book, sheet, 'Report');
    const packed: string = write(book, { type: 'binary', bookType: 'xlsx' });
    const bytes = Uint8Array.from(packed.replace('A1:B403', claim), (unit) => unit.charCodeAt(0));
    const [first] = await readSpreadsheetSheets(bytes, 'a.xlsx', 200);
    expect(first!.totalRows).toBeGreaterThan(200);
    const [whole] = (await openSpreadsheet(bytes, 'a.xlsx'))(500, true);
    expect(whole).toMatchObject({ totalRows: 403, rows: { length: 403 } });
    expect(whole!.rows.slice(1, 3)).toEqual([
      ['6/2/2017', ''],
      ['', '#N/A'],
    ]);
  },
);

test('a column whose first value comes far down doesn’t shift cells away from their headers', async () => {
  const book = utils.book_new();
  const rows = Array.from({ length: 400 }, (_, row) => [row === 350 ? 'note' : null, `name ${row}`, row]);
  utils.book_append_sheet(book, utils.aoa_to_sheet([[null, 'Name', 'Count'], ...rows]), 'People');
  const bytes = new Uint8Array(write(book, { type: 'array', bookType: 'xlsx' }));
  class WorkerInPlace extends EventTarget {
    postMessage(request: SheetRequest) {
      const reply = (data: SheetReply) => this.dispatchEvent(new MessageEvent('message', { data }));
      void readInSteps(request, reply);
    }
    terminate() {}
  }
  vi.stubGlobal('Worker', WorkerInPlace);
  const job = loadSheets({ bytes, name: 'a.xlsx', locale: 'en-US' });
  const release = job.arm();
  await vi.waitFor(() => expect(job.state.get()).toMatchObject({ isWhole: true }));
  expect(job.state.get()).toMatchObject({
    sheets: [{ rows: [['', 'Name', 'Count'], ...rows.map((row) => row.map((cell) => String(cell ?? '')))] }],
  });
  release();
  vi.unstubAllGlobals();
});

function workbook(compression: boolean) {
  const book = utils.book_new();
  const date = { t: 'n', v: 46_031, z: 'yyyy-mm-dd' };
  const sheet = utils.aoa_to_sheet([['Day', 'Share'], [date, { t: 'n', v: 0.25, z: '0%' }], [], ['x', null]]);
  utils.book_append_sheet(book, sheet, 'Tides');
  utils.book_append_sheet(book, utils.aoa_to_sheet([]), 'Empty');
  return new Uint8Array(write(book, { type: 'array', bookType: 'xlsx', compression }));
}

test('a workbook’s sheets are read with their cells as displayed', async () => {
  expect(await readSpreadsheetSheets(workbook(true), 'a.xlsx', 99)).toEqual([
    {
      name: 'Tides',
      totalRows: 3,
      rows: [
        ['Day', 'Share'],
        ['2026-01-09', '25%'],
        ['x', ''],
      ],
      rowNumbers: [1, 2, 4],
    },
    { name: 'Empty', totalRows: 0, rows: [] },
  ]);
  expect((await readSpreadsheetSheets(workbook(true), 'a.xlsx', 2))[0]).toMatchObject({
    totalRows: 4,
    rows: { length: 2 },
  });
});

test.each([
  ['dd.mm.yyyy', '06.02.2017'],
  ['d. mmmm yyyy', '6. February 2017'],
  ['dd\\.mm\\.yy "a.d."', '06.02.17 a.d.'],
  // The library can't write the years of an era.
  ['[$-411]ge.m.d', '2/6/17'],
  ['mm:ss.0', '00:00.0'],
  ['0.00', '42772.00'],
])('a number with the format %s is shown as %s', async (z, shown) => {
  const book = utils.book_new();
  utils.book_append_sheet(book, utils.aoa_to_sheet([[{ t: 'n', v: 42_772, z }]]), 'Dates');
  const bytes = new Uint8Array(write(book, { type: 'array', bookType: 'xlsx' }));
  expect((await readSpreadsheetSheets(bytes, 'a.xlsx', 9))[0]?.rows).toEqual([[shown]]);
});

test.each([
  ['m/d/yy', '02.06.2017', '02/06/2017'],
  ['m/d/yy h:mm', '02.06.2017 12:00', '02/06/2017 12:00'],
  ['#,##0.00', '42.888,50', '42,888.50'],
  ['0"."000"."000-0', '0.004.288-9', '0.004.288-9'],
])('the format %s is shown as %s in German and as %s in British English', async (z, german, british) => {
  const book = utils.book_new();
  utils.book_append_sheet(book, utils.aoa_to_sheet([[{ t: 'n', v: 42_888.5, z }]]), 'Sales');
  const bytes = new Uint8Array(write(book, { type: 'array', bookType: 'xlsx' }));
  const shownIn = async (locale: string) => (await openSpreadsheet(bytes, 'a.xlsx', locale))(9)[0]?.rows;
  expect([await shownIn('de'), await shownIn('en-GB')]).toEqual([[[german]], [[british]]]);
});

test('a sheet of LibreOffice shows its numbers as its author saw them', async () => {
  const book = utils.book_new();
  const sum = { t: 'n', v: 42_888.5, z: '#,##0.00', w: '42.888,50' };
  utils.book_append_sheet(book, utils.aoa_to_sheet([[sum]]), 'Sales');
  const bytes = new Uint8Array(write(book, { type: 'array', bookType: 'ods' }));
  expect((await openSpreadsheet(bytes, 'a.ods', 'de'))(9)[0]?.rows).toEqual([['42.888,50']]);
});

test.each(['General', '@'])('an article number of the format %s keeps all of its digits', async (z) => {
  const book = utils.book_new();
  utils.book_append_sheet(book, utils.aoa_to_sheet([[{ t: 'n', v: 4_006_381_333_931, z }]]), 'Stock');
  const bytes = new Uint8Array(write(book, { type: 'array', bookType: 'xlsx' }));
  expect((await readSpreadsheetSheets(bytes, 'a.xlsx', 9))[0]?.rows).toEqual([['4006381333931']]);
});

test('unpacking stops if an archive turns out larger than it claims', async () => {
  const zeros = new Response(
    new Blob([new Uint8Array(2_000_000)]).stream().pipeThrough(new CompressionStream('deflate-raw')),
  );
  const packed = new Uint8Array(await zeros.arrayBuffer());
  const bomb = new Uint8Array(30 + packed.length + 46 + 22);
  const view = new DataView(bomb.buffer);
  view.setUint32(0, 0x04034b50, true);
  bomb.set(packed, 30);
  const directory = 30 + packed.length;
  view.setUint32(directory, 0x02014b50, true);
  view.setUint16(directory + 10, 8, true);
  view.setUint32(directory + 20, packed.length, true);
  view.setUint32(directory + 24, 5, true);
  view.setUint32(directory + 46, 0x06054b50, true);
  view.setUint16(directory + 46 + 10, 1, true);
  view.setUint32(directory + 46 + 16, directory, true);
  await expect(unpackZip(bomb, 1_000_000)).rejects.toThrow(UnpackedTooLarge);
  await expect(unpackZip(workbook(true).subarray(0, 900))).rejects.toThrow('cut off');
});

test('columns are as wide as their cells, within limits, and know whether they hold numbers', () => {
  const layout = layoutSheetGrid(
    ['Sheets', 'Note', 'None'],
    [
      ['1,000', 'x'.repeat(999), ''],
      ['-0.5%', '3'],
      ['€ 12.50', ''],
    ],
    2,
  );
  expect(layout.columns.map(({ isNumeric }) => isNumeric)).toEqual([true, false]);
  expect(layout.template).toBe('44px 80px 360px');
  expect(layout.columnStartsPx).toEqual([0, 80]);
});

test.each([
  ['ArrowDown', {}, { row: 3, col: 1 }],
  ['ArrowUp', { ctrlKey: true }, { row: -1, col: 1 }],
  ['ArrowRight', { isRightToLeft: true }, { row: 2, col: 0 }],
  ['ArrowLeft', { isRightToLeft: true, metaKey: true }, { row: 2, col: 4 }],
  ['PageDown', {}, { row: 9, col: 1 }],
  ['Home', { ctrlKey: true }, { row: -1, col: 0 }],
  ['End', { ctrlKey: true }, { row: 9, col: 4 }],
  ['a', {}, null],
])(
  '%s with %j leads to %j',
  (key, { isRightToLeft = false, ...modifiers }: Record<string, boolean>, cell) => {
    const options = { size: { rowCount: 10, columnCount: 5 }, isRightToLeft, pageRows: 20 };
    expect(
      nextGridCell({ key, ctrlKey: false, metaKey: false, ...modifiers }, { row: 2, col: 1 }, options),
    ).toEqual(cell);
  },
);

test('copied cells keep their place in another program', () => {
  const rows = [['a', 'b\n"c"'], ['d']];
  expect(textOfRange({ top: 0, bottom: 1, left: 0, right: 1 }, (row) => rows[row] ?? [])).toBe(
    'a\t"b\n""c"""\nd\t',
  );
});

test('a search matches within single cells, and each match is scrolled into view once', () => {
  const find = createSheetFind();
  const shown: GridCell[] = [];
  const rows = [
    ['Item', 'Mill'],
    ['Flask', 'Old MILL, new mill'],
    ['Paper', 'ill', 'm'],
  ];
  find.open();
  find.setQuery('mill');
  const detach = find.attach(rows, (cell) => void shown.push(cell));
  expect(find.state.get()).toMatchObject({ current: 0, total: 2 });
  find.step(-1);
  find.setQuery('m');
  find.setQuery('ill\u001Fm');
  expect(find.state.get().total).toBe(0);
  expect(shown).toEqual([
    { row: -1, col: 1 },
    { row: 0, col: 1 },
    { row: -1, col: 0 },
  ]);
  // The next sheet has the same heading.
  find.setQuery('mill');
  shown.length = 0;
  detach();
  const detachNext = find.attach([['Item', 'Mill']], (cell) => void shown.push(cell));
  expect(shown).toEqual([{ row: -1, col: 1 }]);
  detachNext();
  expect(find.isReady.get()).toBe(false);
});
