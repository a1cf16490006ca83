/** Offsets into a text; the end is exclusive. */
export interface TextRange {
  start: number;
  end: number;
}

export interface Fence {
  run: string;
  indent: number;
}

const FENCE = /^([ \t]*)(`{3,}|~{3,})/;
const LIST_ITEM = /^[ \t]*(?:[-*+]|\d{1,9}[.)])[ \t]/;

export function fenceOpenedBy(line: string): Fence | null {
  const [lead, indent = '', run] = FENCE.exec(line) ?? [];
  if (!lead || !run || (run[0] === '`' && line.includes('`', lead.length))) return null;
  return { run, indent: indent.length };
}

/** Whether the line closes the fence, which may also be a formula's dollar signs. */
export function closesFence(line: string, fence: Fence): boolean {
  const run = line.trim();
  return run.startsWith(fence.run) && /^(?:`+|~+|\$+)$/.test(run) && line.indexOf(run) <= fence.indent + 3;
}

export function findCodeFences(text: string): TextRange[] {
  const ranges: TextRange[] = [];
  let open: (Fence & { start: number }) | null = null;
  for (const { line, start, end } of linesOf(text)) {
    if (!open) {
      const fence = fenceOpenedBy(line);
      if (fence) open = { ...fence, start };
    } else if (closesFence(line, open)) {
      ranges.push({ start: open.start, end });
      open = null;
    }
  }
  if (open) ranges.push({ start: open.start, end: text.length });
  return ranges;
}

export function findCodeSpans(
  text: string,
  fences: readonly TextRange[],
  { escapedRunsOpen }: { escapedRunsOpen: boolean },
): TextRange[] {
  const isFenced = createRangeCursor(fences);
  const runs: (TextRange & { partner?: TextRange })[] = [];
  const latestByLength = new Map<number, (typeof runs)[number]>();
  for (const { index, 0: ticks } of text.matchAll(/`+/g)) {
    if (isFenced(index)) continue;
    const run = { start: index, end: index + ticks.length };
    const before = latestByLength.get(ticks.length);
    if (before) before.partner = run;
    latestByLength.set(ticks.length, run);
    runs.push(run);
  }

  const blankLines = Array.from(text.matchAll(/\n[ \t\r]*\n/g), ({ index }) => index);
  const breaks = [...blankLines, ...fences.map(({ start }) => start)].sort((a, b) => a - b);
  const spans: TextRange[] = [];
  let nextBreak = 0;
  for (const { start, end, partner } of runs) {
    if (!partner || start < (spans.at(-1)?.end ?? 0)) continue;
    if (!escapedRunsOpen && isEscaped(text, start)) continue;
    while ((breaks[nextBreak] ?? Infinity) < end) nextBreak++;
    if (partner.start < (breaks[nextBreak] ?? Infinity)) spans.push({ start, end: partner.end });
  }
  return spans;
}

export function findIndentedCode(text: string, fences: readonly TextRange[]): TextRange[] {
  const isFenced = createRangeCursor(fences);
  const ranges: TextRange[] = [];
  let open: TextRange | null = null;
  let followsBlank = true;
  let isInList = false;
  for (const { line, start, end } of linesOf(text)) {
    if (!open && isFenced(start)) {
      followsBlank = false;
      continue;
    }
    const isBlank = line.trim() === '';
    const isIndented = /^(?: {4}| {0,3}\t)/.test(line);
    if (!isBlank) {
      if (isIndented && open) open.end = end;
      else if (isIndented && followsBlank && !isInList) {
        open = { start, end };
        ranges.push(open);
      } else {
        open = null;
        if (LIST_ITEM.test(line)) isInList = true;
        else if (followsBlank && !/^[ \t]/.test(line)) isInList = false;
      }
    }
    followsBlank = isBlank;
  }
  return ranges;
}

/** Tells whether an offset lies in one of the ranges. Ranges and offsets must both come in rising order. */
export function createRangeCursor(ranges: readonly TextRange[]): (offset: number) => boolean {
  let index = 0;
  return (offset) => {
    while ((ranges[index]?.end ?? Infinity) <= offset) index++;
    return (ranges[index]?.start ?? Infinity) <= offset;
  };
}

export const byStart = (a: TextRange, b: TextRange): number => a.start - b.start;

/** A range that begins inside an earlier one is left out. */
export function replaceRanges<Range extends TextRange>(
  text: string,
  ranges: readonly Range[],
  replacementOf: (range: Range) => string,
): string {
  let result = '';
  let done = 0;
  for (const range of ranges.toSorted(byStart)) {
    if (range.start < done) continue;
    result += text.slice(done, range.start) + replacementOf(range);
    done = range.end;
  }
  return result + text.slice(done);
}

function* linesOf(text: string): Generator<TextRange & { line: string }> {
  let start = 0;
  for (const line of text.split('\n')) {
    yield { line, start, end: start + line.length };
    start += line.length + 1;
  }
}

function isEscaped(text: string, offset: number): boolean {
  let backslashes = 0;
  while (text[offset - backslashes - 1] === '\\') backslashes++;
  return backslashes % 2 === 1;
}
