import { CARD_NUMBER_MAX_DIGITS, isCardNumber } from '../../../foundation/model/payments/paymentCard.ts';
import { cardNumbersInLine, hasStandardLength } from './numbers.ts';
import {
  normalizeDigits,
  type PhotoBlocks,
  type PhotoLines,
  type TextLine,
  type UsedLines,
} from './recognisedText.ts';

/** Lines and the numbers that they were read as. */
interface Finding {
  lines: readonly TextLine[];
  numbers: readonly string[];
}

export interface GroupedLines {
  /** Absent unless the photos show exactly one. */
  number: string | undefined;
  differentCards: boolean;
  usedLines: UsedLines;
}

export function groupCardPhotoLines(
  photos: readonly PhotoLines[],
  blocks: readonly PhotoBlocks[],
): GroupedLines {
  const printed = [...photos.flat().flatMap(findInLine), ...photos.flatMap(findAcrossLines)];
  const findings = printed.length > 0 ? printed : blocks.flat().flatMap(findInBlock);
  const numbers = new Set(findings.flatMap((finding) => finding.numbers));
  const clusters = clustersOf(printed);
  return {
    number: numbers.size === 1 ? [...numbers][0] : undefined,
    differentCards: clusters.some((one) =>
      clusters.some((other) => one.numbers.isDisjointFrom(other.numbers)),
    ),
    usedLines: new Set(findings.flatMap((finding) => finding.lines)),
  };
}

/** Findings that share a line are readings of the same print, not two cards. */
function clustersOf(findings: readonly Finding[]) {
  const clusters: { lines: Set<TextLine>; numbers: Set<string> }[] = [];
  for (const { lines, numbers } of findings) {
    const cluster = clusters.find((known) => lines.some((line) => known.lines.has(line)));
    if (!cluster) clusters.push({ lines: new Set(lines), numbers: new Set(numbers) });
    for (const line of lines) cluster?.lines.add(line);
    for (const number of numbers) cluster?.numbers.add(number);
  }
  return clusters;
}

function findInLine(line: TextLine): Finding[] {
  const numbers = cardNumbersInLine(line.text);
  return numbers.length > 0 ? [{ lines: [line], numbers }] : [];
}

/** Upright cards print each group on a line of its own. */
const findAcrossLines = (lines: PhotoLines): Finding[] =>
  lines.flatMap((_, start) => {
    const groups: string[] = [];
    for (const [index, line] of lines.slice(start, start + CARD_NUMBER_MAX_DIGITS).entries()) {
      const tokens = normalizeDigits(line.text).trim().split(/\s+/);
      if (!tokens.every((token) => /^\d{4,6}$/.test(token))) break;
      groups.push(...tokens);
      const digits = groups.join('');
      if (digits.length > CARD_NUMBER_MAX_DIGITS) break;
      if (index >= 1 && groups.length >= 3 && isCardNumber(digits))
        return [{ lines: lines.slice(start, start + index + 1), numbers: [digits] }];
    }
    return [];
  });

/** For a number that was broken at odd places. A search this loose only counts what looks like a known brand's. */
function findInBlock(block: PhotoLines): Finding[] {
  const joined = block.map(({ text }) => text.trim()).join(' ');
  const numbers = cardNumbersInLine(joined.replace(/\s+/g, ' ')).filter(hasStandardLength);
  const lines = block.filter(({ text }) => {
    const digits = normalizeDigits(text).replace(/\D/g, '');
    return digits !== '' && numbers.some((number) => number.includes(digits));
  });
  return numbers.length > 0 ? [{ lines, numbers }] : [];
}
