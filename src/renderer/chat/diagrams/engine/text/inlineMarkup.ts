import { resolveCharacterReferences } from './characterReferences.ts';
import { CODE, EMPHASIS, LOWERED, RAISED, type Run, SHIFTS, STRIKE, STRONG, UNDERLINE } from './runs.ts';

/** Carried from one piece of a label to the next. */
export interface MarkupState {
  style: number;
  shifts: number[];
}

const TAG_BITS = new Map(
  Object.entries({
    b: STRONG,
    strong: STRONG,
    i: EMPHASIS,
    em: EMPHASIS,
    u: UNDERLINE,
    ins: UNDERLINE,
    s: STRIKE,
    del: STRIKE,
    strike: STRIKE,
    code: CODE,
    kbd: CODE,
    tt: CODE,
    sub: LOWERED,
    sup: RAISED,
  }),
);

const KNOWN_TAGS = new Set(
  `a abbr address article aside audio b bdi bdo big blockquote body br button caption center cite code col colgroup data
  dd del details dfn dialog div dl dt em embed fieldset figcaption figure font footer form h1 h2 h3 h4 h5 h6 head header
  hr html i iframe img input ins kbd label legend li link main map mark meta meter nav noscript object ol optgroup
  option output p picture pre progress q rp rt ruby s samp script section select small source span strike strong style
  sub summary sup table tbody td template textarea tfoot th thead time title tr track tt u ul var video wbr`.split(
    /\s+/,
  ),
);

const TAG_OR_MARKER = /<(\/?)([a-z][a-z\d]*)(?:\s[^<>]*|\/)?>|\*\*?|__?/gi;
const WORD_CHARACTER = /[\p{L}\p{N}]/u;

export function parseInlineMarkup(
  runs: Run[],
  text: string,
  isMarkdown: boolean,
  base: number,
  state: MarkupState,
): void {
  let emitted = 0;
  /** Ends the run in front of the markup, and drops the markup. */
  function consume(start: number, length: number): void {
    if (start > emitted)
      runs.push({
        kind: 'text',
        text: resolveCharacterReferences(text.slice(emitted, start)),
        style: state.style | (state.shifts.at(-1) ?? 0),
        width: 0,
      });
    emitted = start + length;
  }
  const setBits = (bits: number, isOn: boolean) => {
    state.style = isOn ? state.style | bits : (state.style & ~bits) | (base & bits);
  };
  // A bit of the base style is set without a marker having opened it.
  let opened = state.style & ~base;

  for (const { 0: token, 1: slash, 2: name, index } of text.matchAll(TAG_OR_MARKER)) {
    if (name) {
      if (!KNOWN_TAGS.has(name.toLowerCase())) continue;
      const bits = TAG_BITS.get(name.toLowerCase()) ?? 0;
      consume(index, token.length);
      if (!(bits & SHIFTS)) setBits(bits, !slash);
      else if (!slash) state.shifts.push(bits);
      else if (state.shifts.includes(bits)) state.shifts.splice(state.shifts.lastIndexOf(bits), 1);
    } else if (isMarkdown) {
      const bit = token.length === 2 ? STRONG : EMPHASIS;
      const end = index + token.length;
      const [before, after] = [text.charAt(index - 1), text.charAt(end)];
      if (token[0] === '_' && WORD_CHARACTER.test(before) && WORD_CHARACTER.test(after)) continue;
      const isOpen = (opened & bit) !== 0;
      if (isOpen ? /\s/.test(before) : /\s/.test(after) || !text.includes(token, end)) continue;
      consume(index, token.length);
      setBits(bit, !isOpen);
      opened ^= bit;
    }
  }
  consume(text.length, 0);
}
