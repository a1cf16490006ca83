import { closesFence, type Fence, fenceOpenedBy } from '../../../../foundation/plain-text/codeRanges.ts';
import { isBlankLine, isIndented } from './linePatterns.ts';

/** Whether an item is the next of its list. Many lists number all their items alike, as in "1. 1. 1.". */
export const continuesNumbering = (number: number, before: number): boolean =>
  number === before || number === before + 1;

/** A list counts on from its first number, so an item with another one begins the next list. */
export function listsByNumber<Item>(items: readonly Item[], numberOf: (item: Item) => number) {
  const lists: { start: number; items: Item[] }[] = [];
  let before = Number.NaN;
  for (const item of items) {
    const number = numberOf(item);
    if (continuesNumbering(number, before)) lists.at(-1)?.items.push(item);
    else lists.push({ start: number, items: [item] });
    before = number;
  }
  return lists;
}

/** A list that starts at 2 or more right under a paragraph would be read as its text; a blank line keeps it a list. */
export function guardOrderedListNumbering(text: string): string {
  if (!/\n {0,3}\d{1,9}[.)](?:[ \t\r\n]|$)/.test(text)) return text;
  const lines: string[] = [];
  let fence: Fence | null = null;
  let isInList = false;
  let followsBlank = true;

  for (const line of text.split('\n')) {
    const wasInFence = fence !== null;
    fence = fence === null ? fenceOpenedBy(line) : closesFence(line, fence) ? null : fence;
    if (wasInFence || fence !== null) {
      const isFenceLine = !wasInFence || fence === null;
      if (isFenceLine && !isIndented(line)) isInList = false;
      followsBlank = fence === null;
    } else if (isBlankLine(line)) followsBlank = true;
    else {
      const number = /^ {0,3}(\d{1,9})[.)](?:[ \t\r]|$)/.exec(line)?.[1];
      if (number !== undefined) {
        if (Number(number) >= 2 && !isInList && !followsBlank) lines.push('');
        isInList = true;
      } else if (followsBlank && !isIndented(line)) isInList = false;
      followsBlank = false;
    }
    lines.push(line);
  }
  return lines.join('\n');
}
