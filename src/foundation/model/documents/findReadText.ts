import { diffSequences, type SequenceChange } from '../../text-changes/diffSequences.ts';
import { wordsOf } from '../../text-changes/mergeTexts.ts';

/** A text that stood in the store from `atMs` on, until the next one came. */
export interface StoodText {
  source: string;
  /** Whether this user has made it of the one before. */
  isOwn: boolean;
  atMs: number;
}

/** With more that differs, words take too long to compare. */
const MOST_WORDS = 400;
/** How much each missing word tells. */
const WORD_WEIGHT = 0.5;
/** How much a sentence tells that this user has changed or finished since: nobody else writes it in just that way. */
const SENTENCE_WEIGHT = 6;
/** Who has kept less of a text has written it anew, and others' changes in it can't be told from theirs. */
const KEPT_SHARE = 0.7;
/** Less, behind a change, stands in both texts by chance, such as “the”, and doesn't show that somebody knew it. */
const FEWEST_LETTERS = 8;
/** So much of what was written is left in what somebody has made of it. With less, it may only be about the same. */
const RETOLD_SHARE = 0.7;
/** A word or two can stand in any text. */
const FEWEST_RETOLD = 3;
const SENTENCE_ENDS = /[\n.?!。？！]+/;

/**
 * Whoever writes a whole text may have read it before this user's last changes. These are missing there then, though
 * nobody has taken them back. Finds the text that was read, among those that stood there `lately`, the oldest first.
 *
 * An earlier text is likelier the more of the user's changes it explains, and the longer it stood. Whoever kept what
 * came with a change knew that change and all before it, and so did whoever says it in other words. A text that only
 * puts back an earlier one is meant so.
 */
export function findReadText(lately: readonly StoodText[], theirs: string, nowMs: number): string {
  const newest = lately.at(-1)!.source;
  const { linesOf, piecesOf, common } = differencesAmong([...lately.map(({ source }) => source), theirs]);
  const [ours, others] = [piecesOf(newest), piecesOf(theirs)];
  const gone = new Set(diffSequences(ours, others).flatMap(({ from, to }) => range(from, to)));
  const unknown = new Set(changesBetween(ours, others).flatMap(({ from, to }) => range(from, to)));
  const shareKept = (pieces: readonly number[], lacking = gone) =>
    pieces.length === 0 ? 1 : pieces.filter((piece) => !lacking.has(piece)).length / pieces.length;
  const shareOfAllKept = (pieces: readonly number[]) =>
    1 - pieces.filter((piece) => gone.has(piece)).length / Math.max(1, common + pieces.length);
  const stoodFor = (index: number) => Math.log(1 + (lately[index + 1]?.atMs ?? nowMs) - lately[index]!.atMs);

  const ourLines = new Set(linesOf(newest));
  const ourSentences = new Set(linesOf(newest).flatMap(sentencesIn));
  const earlier = new Set(linesOf(theirs).flatMap(sentencesIn)).difference(ourSentences);
  /** Whether it was this user who has changed each of these sentences since. */
  const isOwnChange = new Map<string, boolean>();
  const hasEarlierSentence = (source: string, isOwn: boolean) => {
    const changed = linesOf(source).filter((line) => !ourLines.has(line));
    const kept = changed.flatMap(sentencesIn).filter((sentence) => earlier.has(sentence));
    for (const sentence of kept) if (!isOwnChange.has(sentence)) isOwnChange.set(sentence, isOwn);
    return kept.some((sentence) => isOwnChange.get(sentence));
  };

  let found = { source: newest, likelihood: stoodFor(lately.length - 1) + 1 };
  let distance = distanceOf(ours, others);
  let older = range(0, ours.length);
  let [missing, hasOthers] = [0, false];
  for (let index = lately.length - 2; index >= 0; index--) {
    const { isOwn } = lately[index + 1]!;
    hasOthers ||= !isOwn;
    if (!isOwn && shareOfAllKept(older) < KEPT_SHARE) break;
    const { source } = lately[index]!;
    const pieces = piecesOf(source);
    const added = new Set(diffSequences(pieces, ours).flatMap(({ newFrom, newTo }) => range(newFrom, newTo)));
    const came = older.filter((piece) => added.has(piece) && HAS_LETTERS.test(ours[piece]!));
    if (came.length > 0 && shareKept(came, unknown) > 0.5) break;
    older = older.filter((piece) => !added.has(piece));

    const nextDistance = distanceOf(pieces, others);
    if (nextDistance === 0) return hasOthers ? found.source : newest;
    if (isOwn) missing += distance - nextDistance;
    distance = nextDistance;
    const evidence =
      WORD_WEIGHT * missing * shareOfAllKept(older) +
      (hasEarlierSentence(source, isOwn) ? SENTENCE_WEIGHT : 0);
    const likelihood = stoodFor(index) + evidence;
    if (evidence > 0 && likelihood > found.likelihood) found = { source, likelihood };
  }
  return retells(found.source, newest, theirs) ? newest : found.source;
}

/**
 * Whether the other text retells what came between `before` and `after`. Any long text has many of the same words, so
 * only sentences count that are new there, and mostly made of these words.
 */
function retells(before: string, after: string, theirs: string): boolean {
  const known = beginningsIn(before);
  const newIn = (text: string) => [...beginningsIn(text)].filter((word) => !known.has(word));
  const came = new Set(newIn(after));
  const stood = new Set(before.split(SENTENCE_ENDS));
  const retold = theirs.split(SENTENCE_ENDS).flatMap((sentence) => {
    if (stood.has(sentence)) return [];
    const said = newIn(sentence);
    const shared = said.filter((word) => came.has(word));
    return lengthOf(shared) * 2 >= lengthOf(said) ? shared : [];
  });
  return came.size >= FEWEST_RETOLD && lengthOf(new Set(retold)) >= RETOLD_SHARE * lengthOf(came);
}

const lengthOf = (all: Iterable<string>) => [...all].join('').length;
const words = new Intl.Segmenter(undefined, { granularity: 'word' });
const beginningsIn = (text: string) =>
  new Set(
    Array.from(words.segment(text.toLowerCase()))
      .filter(({ isWordLike }) => isWordLike)
      .map(({ segment }) => segment.slice(0, 5)),
  );

const range = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => from + index);

/** Cuts the texts into words, or into lines, and leaves out the lines that all of them have: `common` pieces. */
function differencesAmong(texts: readonly string[]) {
  const lines = texts.map(linesIn);
  const inAll = lines.map((all) => new Set(all)).reduce((common, all) => common.intersection(all));
  const differing = new Map(
    texts.map((text, index) => [text, lines[index]!.filter((line) => !inAll.has(line))]),
  );
  const linesOf = (text: string) => differing.get(text)!;
  const wordsAmong = (all: Iterable<string>) => [...all].reduce((sum, line) => sum + countWords(line), 0);
  const isByLine = wordsAmong(texts.slice(-2).flatMap(linesOf)) > MOST_WORDS;
  return {
    linesOf,
    piecesOf: (text: string) => (isByLine ? linesOf(text) : linesOf(text).flatMap(wordsIn)),
    common: isByLine ? inAll.size : wordsAmong(inAll),
  };
}

const HAS_LETTERS = /[\p{L}\p{N}]/u;
const isFilled = (piece: string) => piece.trim() !== '';
const linesIn = (text: string) =>
  text
    .split('\n')
    .map((line) => line.trim())
    .filter(isFilled);
const sentencesIn = (line: string) =>
  line
    .split(SENTENCE_ENDS)
    .map((sentence) => sentence.trim())
    .filter(isFilled);
const wordsIn = (text: string) => wordsOf(text).filter(isFilled);
const countWords = (piece: string) => piece.split(/\s+/).length;

/** What stands in both by chance belongs to the change before it. */
function changesBetween(before: readonly string[], after: readonly string[]): SequenceChange[] {
  const changes: SequenceChange[] = [];
  const end = { from: before.length, to: before.length, newFrom: after.length, newTo: after.length };
  for (const change of [...diffSequences(before, after), end]) {
    const last = changes.at(-1);
    if (last && lengthOf(before.slice(last.to, change.from)) < FEWEST_LETTERS)
      changes.splice(-1, 1, { ...last, to: change.to, newTo: change.newTo });
    else changes.push(change);
  }
  return changes;
}

function distanceOf(before: readonly string[], after: readonly string[]): number {
  const known = new Set(before);
  const whole: SequenceChange = { from: 0, to: before.length, newFrom: 0, newTo: after.length };
  const changes = after.some((piece) => known.has(piece)) ? changesBetween(before, after) : [whole];
  return changes
    .flatMap(({ from, to, newFrom, newTo }) => [...before.slice(from, to), ...after.slice(newFrom, newTo)])
    .reduce((sum, piece) => sum + countWords(piece), 0);
}
