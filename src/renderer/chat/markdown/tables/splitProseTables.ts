import { closesFence, type Fence, fenceOpenedBy } from '../../../../foundation/plain-text/codeRanges.ts';
import { hasDefinitions, isBlankLine, isIndented, isListItem } from '../syntax/linePatterns.ts';
import {
  delimiterColumnCount,
  footnoteOf,
  isTableRow,
  mayBecomeDelimiterRow,
  splitCells,
} from './tableRows.ts';

export interface ProseSegment {
  kind: 'prose' | 'table';
  text: string;
}

/** A larger table stays in its prose, which knows how to show what is too large to draw. */
const MOST_CELLS = 3000;

/** Lifts the tables out of a message. Null when it has none. */
export function splitProseTables(text: string, mayGrow = false): ProseSegment[] | null {
  if (!text.includes('|') || hasDefinitions(text)) return null;
  const lines = text.split(/\r\n?|\n/);
  const segments: ProseSegment[] = [];
  const candidates = new Set<number>();
  let proseStart = 0;
  let fence: Fence | null = null;
  let isInList = false;
  let followsBlank = true;

  const addProse = (end: number) => {
    const prose = lines.slice(proseStart, end);
    const first = prose.findIndex((line) => !isBlankLine(line));
    if (first !== -1) segments.push({ kind: 'prose', text: prose.slice(first).join('\n').trimEnd() });
  };

  for (let at = 0; at < lines.length; at++) {
    const line = lines[at] ?? '';
    if (fence !== null) {
      if (closesFence(line, fence)) fence = null;
      continue;
    }
    if (isBlankLine(line)) {
      followsBlank = true;
      continue;
    }
    if (isListItem(line)) isInList = true;
    else if (followsBlank && !isIndented(line)) isInList = false;
    followsBlank = false;
    fence = fenceOpenedBy(line) ?? (line.trim() === '$$' ? { run: '$$', indent: line.indexOf('$') } : null);
    if (isInList || fence !== null || !isTableRow(line)) continue;

    candidates.add(at);
    const columns = splitCells(line).length;
    if (columns === 0 || delimiterColumnCount(lines[at + 1] ?? '') !== columns) continue;
    let end = at + 2;
    while (isTableRow(lines[end] ?? '')) end++;
    if ((end - at) * columns <= MOST_CELLS) {
      if (isBlankLine(lines[end] ?? '') && footnoteOf(lines[end + 1] ?? '') !== null) end += 2;
      addProse(at);
      segments.push({ kind: 'table', text: lines.slice(at, end).join('\n') });
      proseStart = end;
    }
    candidates.clear();
    at = end - 1;
  }

  const heldBack = mayGrow ? heldBackLine(lines, candidates) : null;
  if (segments.length === 0 && heldBack === null) return null;
  addProse(heldBack ?? lines.length);
  return segments.length > 0 ? segments : [{ kind: 'prose', text: '' }];
}

/** The header of a table whose delimiter row is on its way. A sentence with a bar in it isn't held up. */
function heldBackLine(lines: readonly string[], candidates: ReadonlySet<number>): number | null {
  const last = lines.length - 1;
  const isHeader = (at: number) => candidates.has(at) && Boolean(lines[at]?.trimStart().startsWith('|'));
  if (isHeader(last - 1) && mayBecomeDelimiterRow(lines[last] ?? '')) return last - 1;
  return isHeader(last) ? last : null;
}
