import { type DiagramSource, syntaxErrorAt } from '../../source/syntaxError.ts';
import { tokenizeRadar } from './tokenize.ts';

export function parseRadarChart(source: DiagramSource) {
  const tokens = tokenizeRadar(source);
  let position = 0;

  /** `wanted` is a token's kind, or its text for keywords and punctuation. */
  function take(wanted: string): string | undefined {
    const token = tokens[position];
    if (
      !token ||
      wanted !== (token.kind === 'KEYWORD' || token.kind === 'PUNCTUATION' ? token.text : token.kind)
    )
      return undefined;
    position++;
    return token.text;
  }
  function expect(wanted: string): string {
    const text = take(wanted);
    if (text === undefined)
      throw syntaxErrorAt(source, tokens[position]?.start ?? source.text.length, `Expecting '${wanted}'`);
    return text;
  }
  function takeList<Item>(takeItem: () => Item): Item[] {
    const items = [takeItem()];
    while (take(',')) items.push(takeItem());
    return items;
  }
  function takeNamed() {
    const id = expect('ID');
    if (!take('[')) return { id, name: id };
    const name = expect('STRING').slice(1, -1);
    expect(']');
    return { id, name };
  }
  function takeCurve() {
    const { name } = takeNamed();
    expect('{');
    const entries = takeList(() => {
      const axis = take('ID');
      take(':');
      return { axis, value: Number(expect('NUMBER')) };
    });
    expect('}');
    return { name, entries };
  }

  const axes: ReturnType<typeof takeNamed>[] = [];
  const curves: ReturnType<typeof takeCurve>[] = [];
  const options: {
    title?: string;
    max?: number;
    min: number;
    ticks: number;
    isPolygon: boolean;
    showsLegend: boolean;
  } = { min: 0, ticks: 5, isPolygon: false, showsLegend: true };
  expect('HEADER');
  while (position < tokens.length) {
    if (take(',') ?? take(':')) continue;
    if (take('axis')) axes.push(...takeList(takeNamed));
    else if (take('curve')) curves.push(...takeList(takeCurve));
    else if (take('showLegend')) options.showsLegend = expect('BOOLEAN') === 'true';
    else if (take('graticule')) options.isPolygon = expect('GRATICULE') === 'polygon';
    else if (take('ticks')) options.ticks = Number(expect('NUMBER'));
    else if (take('max')) options.max = Number(expect('NUMBER'));
    else if (take('min')) options.min = Number(expect('NUMBER'));
    else options.title = expect('TITLE').slice('title'.length).trim();
  }
  if (axes.length === 0) expect('axis');

  return {
    ...options,
    axes: axes.map(({ name }) => name),
    curves: curves.map(({ name, entries }) => ({
      name,
      values: axes.map(
        ({ id }, index) =>
          entries.find(({ axis }, place) => (axis ? axis === id : place === index))?.value ?? options.min,
      ),
    })),
  };
}
