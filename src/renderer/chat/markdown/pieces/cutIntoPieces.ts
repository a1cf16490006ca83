import { closesFence, type Fence, fenceOpenedBy } from '../../../../foundation/plain-text/codeRanges.ts';
import { isBlankLine, isIndented, isListItem, startsDefinition } from '../syntax/linePatterns.ts';
import { continuesNumbering } from '../syntax/listNumbering.ts';

/** A stretch of a text that reads the same whether it is parsed alone or with the rest. */
export interface Piece {
  /** Where it begins in the whole text. It never changes while the text grows. */
  start: number;
  text: string;
  /** A fence: code between unindented fence lines. An item: one more of the list in the piece before it. */
  kind: 'blocks' | 'fence' | 'item';
  /** The run that opened code or a formula which the piece leaves open. */
  openFence: string | null;
}

/** Where a cut can be resumed: at a piece's start, with what is known there. */
export type CutPoint = Pick<Piece, 'start' | 'kind'>;

const LIST_MARKERS = /^(?:[ \t]*(?:[-+*]|\d{1,9}[.)])[ \t]){0,8}/;

const mathFenceOpenedBy = (line: string) => /^[ \t]*(\${2,})[^$]*$/.exec(line)?.[1] ?? null;

/** The bullet or delimiter of an unindented item that has content. A rule of bullets is no item. */
function itemMarkerOf(line: string): string | null {
  const match = /^(?:([-+*])|\d{1,9}([.)]))[ \t]+\S/.exec(line);
  return !match || /^[-* \t\r]+$/.test(line) ? null : (match[1] ?? match[2] ?? null);
}

/** How far a line's beginning reaches. A tab leads to the next fourth column. */
const columnsOf = (lead = '') => lead.replace(/[^\t]{0,3}\t|[^\t]{4}/g, '    ').length;

/**
 * Cuts a markdown text by its lines alone, which costs next to nothing beside parsing. A piece begins at an
 * unindented line that nothing before it can claim: one after a blank line, a heading, a list item, a fence, the
 * next of several definitions.
 */
export function* cutIntoPieces(
  text: string,
  from: CutPoint = { start: 0, kind: 'blocks' },
): Generator<Piece, void> {
  let { start } = from;
  // Half a line of backticks opens a fence, but the whole one may hold inline code.
  let kind: Piece['kind'] = from.kind === 'fence' ? 'blocks' : from.kind;
  let fence: (Fence & { isInItem: boolean }) | null = null;
  let listMarker: string | null = null;
  /** Not a number for bullets. */
  let listNumber = Number.NaN;
  let isInList = false;
  /** Where the words of the outermost item begin. What is indented less doesn't belong to it. */
  let itemColumn = 0;
  let followsBlank = true;
  let followsDefinition = false;

  for (let at = start, end; at < text.length; at = end + 1) {
    end = text.indexOf('\n', at);
    if (end === -1) end = text.length;
    const line = text.slice(at, end);
    if (isBlankLine(line)) {
      followsBlank = true;
      continue;
    }
    if (fence && (!fence.isInItem || isIndented(line))) {
      const isTooDeep: boolean = !fence.isInItem && /^(?: {4}| {0,3}\t)/.test(line);
      if (!isTooDeep && closesFence(line, fence)) fence = null;
      followsBlank = false;
      continue;
    }

    const isOutermost = !isIndented(line);
    const marker = itemMarkerOf(line);
    const number = Number.parseInt(line, 10);
    const opensCode = isOutermost && fenceOpenedBy(line) !== null;
    const isEmptyItem = isInList && marker === null && isListItem(line);
    const isDefinition: boolean =
      startsDefinition(line) && (followsBlank || followsDefinition || at === start);
    const standsAlone =
      marker !== null ||
      opensCode ||
      /^#{1,6}[ \t]/.test(line) ||
      fence !== null ||
      (isDefinition && followsDefinition);
    if (kind === 'fence' || (isOutermost && (standsAlone || (followsBlank && !isEmptyItem)))) {
      if (at > start) {
        yield { start, kind, text: text.slice(start, at), openFence: null };
        const isNext = Number.isNaN(number) || continuesNumbering(number, listNumber);
        kind = marker !== null && marker === listMarker && isNext ? 'item' : 'blocks';
        start = at;
      }
      if (opensCode) kind = 'fence';
      [listMarker, listNumber] = [marker, number];
      isInList = false;
    }

    const indent = columnsOf(/^[ \t]*/.exec(line)?.[0]);
    if (isListItem(line) && (!isInList || indent < itemColumn))
      itemColumn = columnsOf(/^[ \t]*\S+(?: {1,4}(?! )|[ \t]?)/.exec(line)?.[0]);
    isInList ||= isListItem(line);
    const content = line.replace(LIST_MARKERS, '');
    const isIndentedCode = !isInList && /^(?: {4}| {0,3}\t)/.test(line);
    const run = isIndentedCode ? null : (fenceOpenedBy(content)?.run ?? mathFenceOpenedBy(content));
    fence =
      run === null
        ? null
        : {
            run,
            indent: line.indexOf(run),
            isInItem: isInList && columnsOf(line.slice(0, line.indexOf(run))) >= itemColumn,
          };
    followsBlank = false;
    followsDefinition = isDefinition;
  }
  if (start < text.length) yield { start, kind, text: text.slice(start), openFence: fence?.run ?? null };
}
