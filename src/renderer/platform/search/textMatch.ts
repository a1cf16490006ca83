import { foldText, searchWords } from '../../../foundation/searchWords.ts';

export interface TextRun {
  text: string;
  isMatch: boolean;
}

/** The text in runs, by turns with and without words of the query. */
export function highlightMatch(text: string, query: string): TextRun[] {
  const words = searchWords(query);
  if (words.length === 0 || text === '') return [{ text, isMatch: false }];

  // A letter stays with its accents, and a surrogate pair whole.
  const letters = text.match(/\P{M}\p{M}*|\p{M}+/gu) ?? [];
  const pieces = letters.map((letter) => foldText(letter));
  const folded = pieces.join('');
  const letterAt = pieces.flatMap((piece, index) => Array<number>(piece.length).fill(index));
  const marked = new Set<number>();
  for (const word of words)
    for (let at = folded.indexOf(word); at >= 0; at = folded.indexOf(word, at + word.length))
      for (const index of letterAt.slice(at, at + word.length)) marked.add(index);

  const runs: TextRun[] = [];
  for (const [index, letter] of letters.entries()) {
    const last = runs.at(-1);
    if (last?.isMatch === marked.has(index)) last.text += letter;
    else runs.push({ text: letter, isMatch: marked.has(index) });
  }
  return runs;
}

export interface SearchFields {
  label: string;
  keywords: readonly string[];
}

/** Folded once, for all the queries to come. */
export interface FoldedFields {
  label: string;
  /** Each word follows a blank. */
  labelWords: string;
  keywords: string;
}

const afterBlanks = (text: string) => ` ${searchWords(text).join(' ')}`;

export const foldFields = ({ label, keywords }: SearchFields): FoldedFields => ({
  label: foldText(label),
  labelWords: afterBlanks(label),
  keywords: keywords.length > 0 ? afterBlanks(keywords.join(' ')) : '',
});

/** The items that hold every word, the best first; equally good ones keep their order. */
export function rankByQuery<Item>(
  items: readonly Item[],
  query: string,
  fieldsOf: (item: Item) => FoldedFields,
): Item[] {
  if (query.trim() === '') return [...items];
  const words = searchWords(query);
  const whole = foldText(query.trim());
  const ranked: { item: Item; score: number }[] = [];
  for (const item of items) {
    const fields = fieldsOf(item);
    const scores = words.map((word) => scoreOf(fields, word));
    if (words.length > 0 ? scores.includes(0) : !fields.label.includes(whole)) continue;
    ranked.push({ item, score: scores.reduce((sum, score) => sum + score, fields.label === whole ? 10 : 0) });
  }
  return ranked.sort((a, b) => b.score - a.score).map(({ item }) => item);
}

function scoreOf({ label, labelWords, keywords }: FoldedFields, word: string): number {
  if (label.startsWith(word)) return 4;
  if (labelWords.includes(` ${word}`)) return 3;
  if (keywords.includes(` ${word}`)) return 2;
  return label.includes(word) ? 1 : 0;
}
