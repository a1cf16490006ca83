import { createScanner, type Scanner } from '../../source/scanner.ts';
import { settingsOf } from '../../source/settings.ts';
import { readStatements } from '../../source/statements.ts';
import type { DiagramSource } from '../../source/syntaxError.ts';

export interface Axis {
  title: string;
  categories?: string[];
  range?: readonly [least: number, most: number];
}

export interface Series {
  /** Empty for one that the legend leaves out. */
  name: string;
  values: number[];
  /** Texts beside single points. */
  notes: (string | undefined)[];
}

export interface XyChart {
  title: string | undefined;
  isHorizontal: boolean;
  showsValues: boolean;
  x: Axis;
  y: Axis;
  lines: Series[];
  /** The bars of a group are stacked; the groups stand side by side. */
  barGroups: Series[][];
}

/** Brackets may go over several lines. */
const STATEMENT = /(?:"[^"]*"|\[[^\]]*\]|\{[^}]*\}|[^;\n])+/g;
const NUMBER = String.raw`[-+]?(?:\d+(?:\.\d*)?|\.\d+)`;
const RANGE = new RegExp(String.raw`^(${NUMBER})\s*-->\s*(${NUMBER})`);
const VALUE = new RegExp(String.raw`^(${NUMBER})\s*(?:"([^"]*)")?`);
/** One word needs no quotes. */
const TEXT = /^(?:"([^"]*)"|'([^']*)'|([^\s"'[\]{},:]+))/;

const takeText = (scanner: Scanner) =>
  scanner
    .take(TEXT)
    ?.slice(1)
    .find((text) => text !== undefined);

function takeList<Item>(scanner: Scanner, closing: RegExp, takeItem: () => Item): Item[] {
  const items = [takeItem()];
  while (scanner.take(/^,/)) items.push(takeItem());
  scanner.expect(closing, 'a closing bracket');
  return items;
}

function takeAxis(scanner: Scanner): Axis {
  const takeRange = () => {
    const [, least, most] = scanner.take(RANGE) ?? [];
    return least === undefined ? undefined : ([Number(least), Number(most)] as const);
  };
  const untitled = takeRange();
  if (untitled) return { title: '', range: untitled };
  const words: string[] = [];
  let range: Axis['range'];
  // Several words need no quotes either: only a list or a range ends them.
  while (!range) {
    const word = takeText(scanner);
    if (word === undefined) break;
    words.push(word);
    range = takeRange();
  }
  const title = words.join(' ');
  if (range) return { title, range };
  return scanner.take(/^\[/)
    ? { title, categories: takeList(scanner, /^\]/, () => takeText(scanner) ?? '') }
    : { title };
}

function takeSeries(scanner: Scanner, name: string): Series {
  scanner.expect(/^\[/, "'['");
  const points = takeList(scanner, /^\]/, () => scanner.expect(VALUE, 'a number'));
  return { name, values: points.map(([, value]) => Number(value)), notes: points.map(([, , note]) => note) };
}

function takeStack(scanner: Scanner): Series[] {
  return takeList(scanner, /^\}/, () => {
    const name = takeText(scanner) ?? '';
    scanner.expect(/^:/, "':'");
    return takeSeries(scanner, name);
  });
}

export function parseXyChart(source: DiagramSource): XyChart {
  const { header, body, title } = readStatements(source, { pattern: STATEMENT, hasTitle: true });
  const { chartOrientation, showDataLabel } = settingsOf(source, 'xyChart');
  const axes: Record<string, Axis> = { x: { title: '' }, y: { title: '' } };
  const lines: Series[] = [];
  const barGroups: Series[][] = [];
  for (const statement of body) {
    const scanner = createScanner(statement);
    const [, axis, plot] = scanner.expect(/^(?:([xy])-axis|(line|bar))(?![\w-])/, 'an axis, a line or a bar');
    if (axis) axes[axis] = takeAxis(scanner);
    else {
      const name = takeText(scanner) ?? '';
      if (plot === 'line') lines.push(takeSeries(scanner, name));
      else barGroups.push(scanner.take(/^\{/) ? takeStack(scanner) : [takeSeries(scanner, name)]);
    }
    if (!scanner.isDone()) throw scanner.expecting('the end of the line');
  }
  if (lines.length + barGroups.length === 0) throw header.error('Expecting a line or a bar');
  return {
    title,
    isHorizontal: /\shorizontal$/.test(header.text) || chartOrientation === 'horizontal',
    showsValues: showDataLabel === true,
    x: axes.x ?? { title: '' },
    y: axes.y ?? { title: '' },
    lines,
    barGroups,
  };
}
