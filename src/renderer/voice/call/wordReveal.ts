/** A piece of text that appears separately: a word with the punctuation and spaces around it. */
export interface RevealToken {
  text: string;
  isWord: boolean;
  /** When it begins to show. */
  delayMs: number;
  generation: number;
  animate: boolean;
}

export interface RevealState {
  text: string;
  /** Rises when the text is replaced, and not when it grows. */
  generation: number;
  tokens: readonly RevealToken[];
}

interface Segment {
  text: string;
  isWord: boolean;
}

type Mode = 'stagger' | 'settle';

const WORD_DELAY_MS = 45;
/** What comes late is shown at once, or the words would lag behind the voice. */
const LONGEST_DELAY_MS = 360;

const NOTHING: RevealState = { text: '', generation: 0, tokens: [] };

const segmenters = new Map<string, Intl.Segmenter>();
function segmentsOf(text: string, locale: string): Segment[] {
  const segmenter = segmenters.get(locale) ?? new Intl.Segmenter(locale, { granularity: 'word' });
  segmenters.set(locale, segmenter);
  return Array.from(segmenter.segment(text), ({ segment, isWordLike }) => ({
    text: segment,
    isWord: isWordLike === true,
  }));
}

const isSeparator = ({ text, isWord }: Segment) => !isWord && text.includes('\n');

/** Punctuation and spaces hang on the word before them; what stands before the first word, on that one. */
function joinRevealSegments(segments: readonly Segment[]): Segment[] {
  const tokens: Segment[] = [];
  let pending = '';
  const flush = () => {
    const last = tokens.at(-1);
    if (pending !== '' && last?.isWord) last.text += pending;
    else if (pending !== '') tokens.push({ text: pending, isWord: false });
    pending = '';
  };
  for (const segment of segments) {
    const last = tokens.at(-1);
    if (isSeparator(segment)) {
      flush();
      tokens.push({ ...segment });
    } else if (segment.isWord) {
      tokens.push({ text: pending + segment.text, isWord: true });
      pending = '';
    } else if (last?.isWord) last.text += segment.text;
    else pending += segment.text;
  }
  flush();
  return tokens;
}

const tokensOf = (segments: readonly Segment[], generation: number, mode: Mode): RevealToken[] =>
  joinRevealSegments(segments).map((segment, index) => ({
    ...segment,
    generation,
    animate: mode === 'stagger' && segment.isWord,
    delayMs: mode === 'stagger' ? Math.min(LONGEST_DELAY_MS, index * WORD_DELAY_MS) : 0,
  }));

/** Keeps what is on the screen, and builds only the words that have come. */
export function advanceFlowingReveal(
  previous: RevealState,
  text: string,
  locale: string,
  settle = false,
): RevealState {
  if (text === previous.text) return previous;
  const whole = (mode: Mode, generation: number): RevealState => ({
    text,
    generation,
    tokens: tokensOf(segmentsOf(text, locale), generation, mode),
  });
  const { generation, tokens } = previous;
  const extendsIt = text.startsWith(previous.text);
  if (previous.text !== '' && previous.text.trim() === text.trim()) return whole('settle', generation);
  if (settle) return whole('settle', extendsIt ? generation : generation + 1);
  if (!extendsIt) return whole('stagger', generation + 1);
  const last = tokens.at(-1);
  if (!last) return whole('stagger', generation);

  const added = text.slice(previous.text.length);
  if (!last.isWord)
    return {
      text,
      generation,
      tokens: [...tokens, ...tokensOf(segmentsOf(added, locale), generation, 'stagger')],
    };
  const [first, ...further] = joinRevealSegments(segmentsOf(last.text + added, locale));
  if (!first) return { ...previous, text };
  const kept = [...tokens.slice(0, -1), { ...last, ...first }];
  return { text, generation, tokens: [...kept, ...tokensOf(further, generation, 'stagger')] };
}

/** What is there already when its view appears isn't animated. */
export const firstReveal = (text: string, locale: string): RevealState =>
  advanceFlowingReveal(NOTHING, text, locale, text !== '');
