import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';

export interface DelimitedText {
  rows: string[][];
  /** Includes rows that weren't read. */
  totalRows: number;
}

const QUOTE = 0x22;
const [LINE_FEED, CARRIAGE_RETURN] = [0x0a, 0x0d];
/** If two fit equally well, the first one wins. The comma comes last, since amounts contain commas too. */
const CANDIDATES = [';', '\t', '|', ','];
const SAMPLE_CHARACTERS = 20_000;

export const isDelimitedName = (name: string): boolean =>
  fileKindOf(name) === 'table' && /\.(?:csv|tsv)$/i.test(name);

/**
 * The candidate that splits the largest share of the first lines into equally many cells. If several do, the one that
 * gives the most.
 */
export function delimiterOf(text: string, name: string): string {
  if (/\.tsv$/i.test(name)) return '\t';
  const sample = text.slice(0, SAMPLE_CHARACTERS);
  const fits = CANDIDATES.map((delimiter) => {
    const { rows } = readDelimited(sample, delimiter, Infinity);
    const filled = rows.filter((row) => row.length > 1 || row[0] !== '');
    // The sample may end within a row.
    const whole = filled.length > 1 && sample.length < text.length ? filled.slice(0, -1) : filled;
    // Many banks put a title above the table and a sum below it, which may have commas of their own.
    const split = Map.groupBy(whole, ({ length }) => length);
    split.delete(1);
    const [cells, alike] = [...split].reduce(
      (most, next) => (next[1].length > most[1].length ? next : most),
      [0, []],
    );
    return { delimiter, share: alike.length / whole.length, cells };
  });
  // A character that splits only a few lines belongs to the texts of a list.
  const comma = { delimiter: ',', share: 0.25, cells: 0 };
  return fits.reduce(
    (best, next) => ((next.share - best.share || next.cells - best.cells) > 0 ? next : best),
    comma,
  ).delimiter;
}

/** Where the quoted text that begins at `start` ends. Inside it, two quotes stand for one. */
function closingQuoteOf(text: string, start: number): number {
  for (let at = start; ; at += 2) {
    const close = text.indexOf('"', at);
    if (close === -1) return text.length;
    at = close;
    if (text.charCodeAt(at + 1) !== QUOTE) return at;
  }
}

/** A quote opens a cell only at its start, so a stray one elsewhere is a letter like any other. */
export function readDelimited(
  text: string,
  delimiter: string,
  rowLimit: number,
  columnLimit = Infinity,
): DelimitedText {
  const rows: string[][] = [];
  const delimiterUnit = delimiter.charCodeAt(0);
  let totalRows = 0;
  for (let at = 0; at < text.length; totalRows++) {
    const row: string[] | null = totalRows < rowLimit ? [] : null;
    for (let isRowOver = false; !isRowOver; ) {
      let start = at;
      let quoted = '';
      if (text.charCodeAt(at) === QUOTE) {
        const close = closingQuoteOf(text, at + 1);
        if (row && row.length < columnLimit) quoted = text.slice(at + 1, close).replaceAll('""', '"');
        start = at = close + 1;
      }
      let unit = text.charCodeAt(at);
      while (at < text.length && unit !== delimiterUnit && unit !== LINE_FEED && unit !== CARRIAGE_RETURN)
        unit = text.charCodeAt(++at);
      if (row && row.length < columnLimit) row.push(quoted + text.slice(start, at));
      isRowOver = at >= text.length || unit !== delimiterUnit;
      if (unit === CARRIAGE_RETURN && text.charCodeAt(at + 1) === LINE_FEED) at++;
      at++;
    }
    if (row) rows.push(row);
  }
  return { rows, totalRows };
}
