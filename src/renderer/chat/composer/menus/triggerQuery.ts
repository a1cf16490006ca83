import type { ResolvedPos } from '@tiptap/pm/model';

export interface TriggerMatch {
  /** What choosing an entry replaces. */
  range: { from: number; to: number };
  text: string;
  query: string;
}

const WINDOW_CHARACTERS = 200;
const MOST_QUERY_CHARACTERS = 50;

/** `opening` ends at the caret and captures the trigger with what follows; `rest` takes the word on from there. */
function matchAtCaret($caret: ResolvedPos, opening: RegExp, rest: RegExp): TriggerMatch | null {
  const before = $caret.nodeBefore?.text?.slice(-WINDOW_CHARACTERS) ?? '';
  const typed = opening.exec(before)?.[0];
  if (typed === undefined) return null;
  const text = typed + (rest.exec($caret.nodeAfter?.text ?? '')?.[0] ?? '');
  const query = text.slice(1);
  if (query.length > MOST_QUERY_CHARACTERS) return null;
  const from = $caret.pos - typed.length;
  return { range: { from, to: from + text.length }, text, query };
}

/** Chinese and Japanese put no space before a mention. Addresses and paths have a letter there, and open nothing. */
const openings = {
  '@': /(?<=^|[\s(["'\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}、。，])@(?!\s)[^@]*$/u,
  '/': /(?<=^|\s)\/(?!\s)[^/]*$/,
};

/** The query may hold spaces, as names do. */
export const matchTriggerQuery = (trigger: keyof typeof openings, $caret: ResolvedPos): TriggerMatch | null =>
  matchAtCaret($caret, openings[trigger], /^\S*/);

/** Not the colon of a time or an address. One emoji may follow another directly. */
export const SHORTCODE_LEAD = String.raw`(?<=^|[\s(]|\p{Extended_Pictographic}|\p{Emoji_Presentation}|\uFE0F)`;

const shortcodeOpening = new RegExp(String.raw`${SHORTCODE_LEAD}:[\w+\-]*$`, 'u');

export function matchShortcodeQuery($caret: ResolvedPos): TriggerMatch | null {
  const match = matchAtCaret($caret, shortcodeOpening, /^[\w+-]*/);
  return match?.query ? match : null;
}
