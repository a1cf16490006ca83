import { diffSequences } from './diffSequences.ts';

const LINE_END = /\r\n?|\n/g;

export const withLineFeeds = (text: string): string => text.replace(LINE_END, '\n');

/** Gives a text that was edited with line feeds the line ends of the one it was made from. A changed line keeps its own. */
export function restoreLineEnds(text: string, original: string): string {
  if (!original.includes('\r')) return text;
  const lines = text.split('\n');
  const before = original.split(LINE_END);
  const endsBefore = original.match(LINE_END) ?? [];
  const usual = endsBefore[0] ?? '\n';
  const changes = diffSequences(before, lines);
  changes.push({ from: before.length, to: before.length, newFrom: lines.length, newTo: lines.length });

  const ends: string[] = [];
  let at = 0;
  for (const { from, to, newFrom, newTo } of changes) {
    while (ends.length < newFrom) ends.push(endsBefore[at++] ?? usual);
    for (at = from; ends.length < newTo; at++) ends.push((at < to && endsBefore[at]) || usual);
    at = to;
  }
  return lines.map((line, index) => (index < lines.length - 1 ? line + ends[index]! : line)).join('');
}
