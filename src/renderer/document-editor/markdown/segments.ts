import { closesFence, type Fence, fenceOpenedBy } from '../../../foundation/plain-text/codeRanges.ts';

export interface SegmentSizes {
  /** The least size of a segment, in characters, before a heading or the like may begin the next. */
  minSegmentChars: number;
  firstSegmentChars: number;
  /** From this size on, a blank line may begin the next one too. */
  maxSegmentChars: number;
}

interface OpenConstruct {
  closer: string;
  endsAtBlankLine: boolean;
}

/** Reading gets slower than linear with the length, so the first screen is read by itself. */
export const SEGMENT_SIZES: SegmentSizes = {
  firstSegmentChars: 2000,
  minSegmentChars: 4000,
  maxSegmentChars: 16_000,
};

const SEGMENT_START = /^#{1,6}(?:[ \t]|$)/;
const CONTINUES_A_BLOCK = /^(?:\s|[-*+>|]|\d{1,9}[.)])/;
const BLANK_END = { closer: '\0', endsAtBlankLine: true };

/** What may hold blank lines, or lines that look like the start of something else. */
const CONSTRUCTS: readonly (readonly [RegExp, OpenConstruct])[] = [
  [/^ {0,3}<!--/, { closer: '-->', endsAtBlankLine: false }],
  [/^ {0,3}<pre[\s>]/i, { closer: '</pre>', endsAtBlankLine: false }],
  [/^ {0,3}<script[\s>]/i, { closer: '</script>', endsAtBlankLine: false }],
  [/^ {0,3}<style[\s>]/i, { closer: '</style>', endsAtBlankLine: false }],
  [/^ {0,3}<\/?[a-z][\w-]*(?:[\s/>]|$)/i, BLANK_END],
];

function constructOpenedBy(line: string): OpenConstruct | null {
  const construct = CONSTRUCTS.find(([opening]) => opening.test(line))?.[1];
  return construct && !line.includes(construct.closer) ? construct : null;
}

const isBlank = (line: string | undefined) => line !== undefined && line.trim() === '';

/** After blank lines, an indented line or another item still belongs to what stands before them. */
function isBoundary(lines: readonly string[], blank: number): boolean {
  let next = blank;
  while (isBlank(lines[next])) next++;
  const line = lines[next];
  return line !== undefined && !CONTINUES_A_BLOCK.test(line);
}

/** Cuts a text where no block of markdown can go on. Joined by line feeds, the segments give the text. */
export function splitMarkdownSegments(text: string, sizes: SegmentSizes = SEGMENT_SIZES): string[] {
  const lines = text.split('\n');
  const segments: string[] = [];
  let current: string[] = [];
  let size = 0;
  let fence: Fence | null = null;
  let open: OpenConstruct | null = null;

  for (const [index, line] of lines.entries()) {
    if (open) {
      if (line.includes(open.closer) || (open.endsAtBlankLine && isBlank(line))) open = null;
    } else if (fence !== null) {
      if (closesFence(line, fence)) fence = null;
    } else {
      fence = fenceOpenedBy(line);
      open = fence === null ? constructOpenedBy(line) : null;
    }
    const isProtected = fence !== null || open !== null;
    const threshold = segments.length === 0 ? sizes.firstSegmentChars : sizes.minSegmentChars;
    const begins =
      (SEGMENT_START.test(line) && size >= threshold) ||
      (isBlank(line) && size >= sizes.maxSegmentChars && isBoundary(lines, index));
    if (current.length > 0 && !isProtected && begins) {
      segments.push(current.join('\n'));
      current = [];
      size = 0;
    }
    current.push(line);
    size += line.length + 1;
  }
  return [...segments, current.join('\n')];
}
