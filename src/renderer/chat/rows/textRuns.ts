import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { findCodeFences } from '../../../foundation/plain-text/codeRanges.ts';
import { type CanvasWebLink, parseCanvasWebLink } from '../../../foundation/model/links/canvasLinks.ts';
import { hasDefinitions } from '../markdown/syntax/linePatterns.ts';
import { type ProseSegment, splitProseTables } from '../markdown/tables/splitProseTables.ts';
import { entryTextOf, payloadListOf } from './entryTraits.ts';

export interface PageOfRun extends Pick<CanvasWebLink, 'locator'> {
  kind: 'link';
  label: string;
  widgetId: null;
}

/** A slice of a message that is drawn as a row of its own. */
export type ContentRun = { text: string; isLast: boolean } & (
  | { kind: 'prose' | 'table' }
  | { kind: 'media'; images: readonly unknown[] }
  | { kind: 'page'; page: PageOfRun }
);

const runsByEntry = new WeakMap<SendMessageEntry, readonly ContentRun[] | null>();

/** Null for a message that is drawn whole. Tables, which may be wider than the prose, take one apart, and pages. */
export function contentRunsOf(entry: SendMessageEntry): readonly ContentRun[] | null {
  let runs = runsByEntry.get(entry);
  if (runs === undefined) {
    runs = splitIntoRuns(entry);
    runsByEntry.set(entry, runs);
  }
  return runs;
}

type PageSegment = { kind: 'page'; text: string; page: PageOfRun };

const LONE_LINK =
  /(?<=^|\n[ \t]*\n)(?:\[([^[\]*_`<&\\\n]{1,120})\]\((https:[^\s()\\]+)\)|https:[^\s()<>\\]+)(?=[ \t]*(?:\n[ \t]*(?:\n|$)|$))/g;

/** A page whose link is a paragraph of its own shows in its place, as soon as the paragraph has ended. */
function splitPages(prose: ProseSegment, mayGrow: boolean): (ProseSegment | PageSegment)[] {
  const { text } = prose;
  if (prose.kind !== 'prose' || !text.includes('/canvas/') || hasDefinitions(text)) return [prose];
  const fences = findCodeFences(text);
  const segments: (ProseSegment | PageSegment)[] = [];
  let proseStart = 0;
  const addProse = (end: number) => {
    const words = text
      .slice(proseStart, end)
      .replace(/^(?:[ \t]*\n)+/, '')
      .trimEnd();
    if (words) segments.push({ kind: 'prose', text: words });
  };
  for (const { index, 0: link, 1: label = '', 2: href = link } of text.matchAll(LONE_LINK)) {
    const locator = parseCanvasWebLink(href)?.locator;
    if (mayGrow && index + link.length === text.trimEnd().length) break;
    if (!locator || fences.some(({ start, end }) => start <= index && index < end)) continue;
    addProse(index);
    segments.push({ kind: 'page', text: link, page: { kind: 'link', locator, label, widgetId: null } });
    proseStart = index + link.length;
  }
  addProse(text.length);
  return segments;
}

function splitIntoRuns(entry: SendMessageEntry): ContentRun[] | null {
  const text = entryTextOf(entry) ?? '';
  const tables = splitProseTables(text, entry.streaming);
  const whole: ProseSegment[] = tables ?? [{ kind: 'prose', text }];
  const segments = whole.flatMap((segment, index) =>
    splitPages(segment, entry.streaming === true && index === whole.length - 1),
  );
  if (!tables && segments.every(({ kind }) => kind === 'prose')) return null;
  const images = payloadListOf(entry, 'images');
  const runs = images.length > 0 ? [...segments, { kind: 'media' as const, text: '', images }] : segments;
  return runs.map((run, index) => ({ ...run, isLast: index === runs.length - 1 }));
}
