/** In offsets of the text before the change. */
export type Segment = readonly [start: number, removed: number, inserted: number];

/** One list of segments for each step of the preprocessing, in the order of the steps. */
export type PositionMap = Segment[][];

export function replaceMapped(
  text: string,
  pattern: RegExp,
  map: PositionMap,
  replacementOf: (match: RegExpExecArray) => string = () => '',
): string {
  const segments: Segment[] = [];
  let result = '';
  let copied = 0;
  for (const match of text.matchAll(pattern)) {
    const replacement = replacementOf(match);
    if (replacement === match[0]) continue;
    result += text.slice(copied, match.index) + replacement;
    copied = match.index + match[0].length;
    segments.push([match.index, match[0].length, replacement.length]);
  }
  if (segments.length > 0) map.push(segments);
  return result + text.slice(copied);
}

export const sourceOffsetOf = (map: PositionMap, offset: number): number =>
  map.reduceRight(offsetBefore, offset);

function offsetBefore(offset: number, segments: readonly Segment[]): number {
  let before = offset;
  for (const [start, removed, inserted] of segments) {
    if (before < start) break;
    if (before < start + inserted) return Math.min(before, start + removed);
    before += removed - inserted;
  }
  return before;
}
