import type { FontSpec, MeasureWidth } from '../../../platform/text/textWidth.ts';

/** Text that can't be broken inside, and the white space after it. */
interface Run {
  text: string;
  spaces: string;
}

export interface TextMeasurer {
  /** At least one for each hard line. With `linkFont`, text between two U+FFFC is measured as a link. */
  lineCount(text: string, widthPx: number, font: FontSpec, linkFont?: FontSpec): number;
  textWidth(text: string, font: FontSpec): number;
}

/** The browser lays out in steps of this size. */
const WIDTH_QUANTUM_PX = 1 / 64;
const MOST_CACHED_LINES = 4000;
const MOST_CACHED_CHARACTERS = 400_000;
const LINK_MARK = '\ufffc';
const BREAKS_ANYWHERE = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Hangul}\p{Extended_Pictographic}]/u;
const BREAKS_AFTER = /[-–—]$/;
const SPACES = /^[ \t\r]+$/;
/** Lines of these characters break at spaces and hyphens only, which a pattern finds far faster than a segmenter. */
const IS_SIMPLE = /^[\0-\u052f\u2010-\u2027\ufffc]*$/;
const SIMPLE_RUNS = /([^ \t\r\-–—]+[-–—]*|[-–—]+)([ \t\r]*)/g;

const graphemeSegmenter = new Intl.Segmenter();
const graphemesOf = (text: string) => Array.from(graphemeSegmenter.segment(text), ({ segment }) => segment);

/** Punctuation stays with its word; two words without a space between them may part. */
function runsOf(line: string, words: Intl.Segmenter): Run[] {
  if (IS_SIMPLE.test(line))
    return Array.from(line.matchAll(SIMPLE_RUNS), ([, text = '', spaces = '']) => ({ text, spaces }));
  const runs: Run[] = [];
  let followsWord = false;
  for (const { segment, isWordLike = false } of words.segment(line)) {
    const breaksAnywhere = BREAKS_ANYWHERE.test(segment);
    for (const piece of breaksAnywhere ? graphemesOf(segment) : [segment]) {
      const last = runs.at(-1);
      const mayBreak = breaksAnywhere || (isWordLike && (followsWord || BREAKS_AFTER.test(last?.text ?? '')));
      if (last && SPACES.test(piece)) last.spaces += piece;
      else if (last?.spaces === '' && !mayBreak) last.text += piece;
      else runs.push({ text: piece, spaces: '' });
      followsWord = isWordLike;
    }
  }
  return runs;
}

function createLineCache(wordSegmenter: () => Intl.Segmenter): (line: string) => readonly Run[] {
  const lines = new Map<string, readonly Run[]>();
  let characters = 0;
  let segmenter: Intl.Segmenter | undefined;
  return (line) => {
    const current = wordSegmenter();
    if (current !== segmenter) {
      segmenter = current;
      lines.clear();
      characters = 0;
    }
    const runs = lines.get(line) ?? runsOf(line, current);
    if (line.length > MOST_CACHED_CHARACTERS) return runs;
    if (!lines.delete(line)) characters += line.length;
    lines.set(line, runs);
    while (lines.size > MOST_CACHED_LINES || characters > MOST_CACHED_CHARACTERS) {
      const [oldest = ''] = lines.keys();
      lines.delete(oldest);
      characters -= oldest.length;
    }
    return runs;
  };
}

type Width = (text: string, isInLink: boolean) => number;

const isInLinkAfter = (text: string, isInLink: boolean) =>
  text.includes(LINK_MARK) && text.split(LINK_MARK).length % 2 === 0 ? !isInLink : isInLink;

function countWrappedLines(runs: readonly Run[], limitPx: number, widthOf: Width): number {
  let lines = 1;
  let usedPx = 0;
  let isInLink = false;
  const place = (text: string, px: number) => {
    if (usedPx > 0 && usedPx + px > limitPx) [lines, usedPx] = [lines + 1, 0];
    usedPx += px;
    isInLink = isInLinkAfter(text, isInLink);
  };
  for (const { text, spaces } of runs) {
    const px = widthOf(text, isInLink);
    if (px <= limitPx) place(text, px);
    else {
      if (usedPx > 0) [lines, usedPx] = [lines + 1, 0];
      // Added up one by one: measuring each growing stretch would take quadratic time on a hostile word.
      for (const cluster of IS_SIMPLE.test(text) ? text : graphemesOf(text))
        place(cluster, widthOf(cluster, isInLink));
    }
    usedPx += widthOf(spaces, isInLink);
  }
  return lines;
}

/** Wraps text as the page would, without layout. */
export function createTextMeasurer(deps: {
  widthOf: MeasureWidth;
  wordSegmenter: () => Intl.Segmenter;
  /** What a link has before its text. */
  linkLeadPx: number;
}): TextMeasurer {
  const { widthOf, linkLeadPx } = deps;
  const prepare = createLineCache(deps.wordSegmenter);
  const linkAwareWidth =
    (font: FontSpec, linkFont: FontSpec): Width =>
    (text, startsInLink) =>
      text.split(LINK_MARK).reduce((px, piece, index) => {
        const isLink = (index % 2 === 0) === startsInLink;
        return px + widthOf(piece, isLink ? linkFont : font) + (isLink && index > 0 ? linkLeadPx : 0);
      }, 0);

  return {
    lineCount(text, widthPx, font, linkFont) {
      const plain: Width = (piece) => widthOf(piece, font);
      const withLinks = linkFont ? linkAwareWidth(font, linkFont) : plain;
      const hardLines = text.split('\n');
      if (hardLines.length > 1 && hardLines.at(-1) === '') hardLines.pop();
      const limitPx = widthPx + WIDTH_QUANTUM_PX;
      return hardLines.reduce(
        (sum, line) =>
          sum + countWrappedLines(prepare(line), limitPx, line.includes(LINK_MARK) ? withLinks : plain),
        0,
      );
    },
    textWidth: (text, font) => Math.ceil(widthOf(text, font) / WIDTH_QUANTUM_PX) * WIDTH_QUANTUM_PX,
  };
}
