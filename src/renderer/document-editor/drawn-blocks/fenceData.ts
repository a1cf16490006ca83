/**
 * The text of a data fence: one record per line, with its fields separated by pipes, and `name: value` lines for the
 * block itself.
 */
export interface FenceData {
  values: ReadonlyMap<string, string>;
  records: readonly (readonly string[])[];
}

/** `names` are those of the block's own values. Null for a text that holds neither. */
function readFence(source: string, names: readonly string[] = []): FenceData | null {
  const values = new Map<string, string>();
  const records: string[][] = [];
  for (const line of source.split('\n')) {
    if (line.trim() === '') continue;
    const [, name = '', value = ''] = /^\s*([a-z]+):\s*(.*?)\s*$/.exec(line) ?? [];
    if (names.includes(name)) values.set(name, value);
    else records.push(cellsOf(line));
  }
  return values.size + records.length > 0 ? { values, records } : null;
}

const cellsOf = (line: string): string[] =>
  line.split(/(?<!\\)\|/).map((cell) => cell.replaceAll(String.raw`\|`, '|').trim());

/** Also reads 2,5. What may be thousands, such as 2,500, gives null, and is left to the reader. */
const numberOf = (text: string | undefined): number | null => {
  const number = Number(text === '' ? undefined : text?.replace(/^(-?\d+),(\d\d?)$/, '$1.$2'));
  return Number.isFinite(number) ? number : null;
};

/** All or nothing: a chart with a row missing would lie. */
function every<Value>(values: readonly (Value | null)[]): Value[] | null {
  return values.length > 0 && values.every((value) => value !== null) ? (values as Value[]) : null;
}

export interface Point {
  label: string;
  value: number;
  display: string;
  meta?: string;
}

export interface Bars {
  points: Point[];
  emphasis: number | null;
}

const pointOf = ([label = '', value, display = '', meta]: readonly string[]): Point | null => {
  const number = numberOf(value);
  return number === null ? null : { label, value: number, display: display || value!, ...(meta && { meta }) };
};

/** Next to 950,50, a 1.250 means more than a thousand. */
const areUnclear = (values: readonly string[]): boolean =>
  values.some((value) => /,\d+$/.test(value)) && values.some((value) => /\.\d{3}$/.test(value));

const pointsOf = (records: FenceData['records']): Point[] | null =>
  areUnclear(records.map(([, value = '']) => value)) ? null : every(records.map(pointOf));

/** For `bars` and `columns`. */
export function readBars(source: string): Bars | null {
  const fence = readFence(source, ['emphasis']);
  const points = fence && pointsOf(fence.records);
  return points && { points, emphasis: numberOf(fence.values.get('emphasis')) };
}

/** For `line` and `pie`. */
export const readPoints = (source: string): Point[] | null => pointsOf(readFence(source)?.records ?? []);

export interface Stacked {
  series: string[];
  bars: { label: string; values: number[] }[];
}

export function readStacked(source: string): Stacked | null {
  const fence = readFence(source, ['series']);
  const series = cellsOf(fence?.values.get('series') ?? '').filter(Boolean);
  const records = fence?.records ?? [];
  if (areUnclear(records.flatMap(([, ...cells]) => cells))) return null;
  const bars = every(
    records.map(([label = '', ...cells]) => {
      const values = every(cells.map(numberOf));
      return values?.length === series.length ? { label, values } : null;
    }),
  );
  return bars && { series, bars };
}

export interface DayEvent {
  start: number;
  end: number;
  title: string;
  isFree: boolean;
  isFlagged: boolean;
}

export interface Day {
  start: number;
  end: number;
  events: DayEvent[];
  mark: { at: number; label: string } | null;
}

export function readDay(source: string): Day | null {
  const fence = readFence(source, ['start', 'end', 'mark']);
  const [start, end] = [numberOf(fence?.values.get('start')), numberOf(fence?.values.get('end'))];
  const events = (fence?.records ?? []).map(([from, to, title = '', ...words]) => {
    const [eventStart, eventEnd] = [numberOf(from), numberOf(to)];
    if (eventStart === null || eventEnd === null || eventEnd < eventStart) return null;
    const [isFree, isFlagged] = [words.includes('free'), words.includes('flag')];
    return { start: eventStart, end: eventEnd, title, isFree, isFlagged };
  });
  if (start === null || end === null || start < 0 || end > 24 || end <= start || events.includes(null))
    return null;
  const [at, label = ''] = cellsOf(fence?.values.get('mark') ?? '');
  const markAt = numberOf(at);
  return {
    start,
    end,
    events: events as DayEvent[],
    mark: markAt === null ? null : { at: markAt, label },
  };
}

export interface Video {
  href?: string;
  src?: string;
  alt?: string;
  duration?: string;
  caption?: string;
}

export function readVideo(source: string): Video | null {
  const fence = readFence(source, ['href', 'src', 'alt', 'duration', 'caption']);
  return fence && fence.values.size > 0 && fence.records.length === 0
    ? Object.fromEntries(fence.values)
    : null;
}

export type LinkLead = { kind: 'brand'; brand: string } | { kind: 'thumb'; src: string } | { kind: 'icon' };

export interface Links {
  links: { href: string; title: string; site: string; date?: string; lead?: LinkLead }[];
  isNumbered: boolean;
}

function leadOf(text: string | undefined): LinkLead | undefined {
  const [kind, value = ''] = text?.split(/\s+/) ?? [];
  if (kind === 'brand') return { kind, brand: value };
  if (kind === 'thumb') return { kind, src: value };
  return kind === 'icon' ? { kind } : undefined;
}

export function readLinks(source: string): Links | null {
  const fence = readFence(source, ['numbered']);
  const links = every(
    (fence?.records ?? []).map(([href = '', title, site = '', date, lead]) => {
      const known = leadOf(lead);
      return title ? { href, title, site, ...(date && { date }), ...(known && { lead: known }) } : null;
    }),
  );
  return links && { links, isNumbered: /^(?:yes|true)$/.test(fence?.values.get('numbered') ?? '') };
}

/** The sources of the pictures that a block shows. */
export function picturesOfFence(kind: string, source: string): string[] {
  if (kind === 'video') return [readVideo(source)?.src ?? ''];
  if (kind !== 'links') return [];
  return (readLinks(source)?.links ?? []).flatMap(({ lead }) => (lead?.kind === 'thumb' ? [lead.src] : []));
}

export interface Row {
  title: string;
  lead?: string;
  status?: { label: string; tone?: string };
  detail?: string;
  meta?: string;
}

export const readRows = (source: string): Row[] | null =>
  every(
    (readFence(source)?.records ?? []).map(([title, lead, status, detail, meta]): Row | null => {
      if (!title) return null;
      const [, label = '', tone] = /^(.*?)(?:,\s*(\w+))?$/.exec(status ?? '') ?? [];
      return {
        title,
        ...(lead && { lead }),
        ...(label && { status: { label, ...(tone && { tone }) } }),
        ...(detail && { detail }),
        ...(meta && { meta }),
      };
    }),
  );
