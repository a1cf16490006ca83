import type { Node } from '@tiptap/pm/model';
import { diffSequences } from '../../../foundation/text-changes/diffSequences.ts';
import {
  charactersOf,
  linesOf,
  mergeTexts,
  type TextPieces,
  type TextVersions,
  wordsOf,
} from '../../../foundation/text-changes/mergeTexts.ts';
import { writeAsHtml } from './htmlForm.ts';

/** A piece of the text, and the nodes that show it. */
export interface SourceBlock {
  nodes: readonly Node[];
  source: string;
  /** All up to the next block: blank lines, and what isn't shown. */
  tail: string;
}

export interface BlockWriter {
  /** A table is written as it was read, unless `isAfresh`. */
  write(nodes: readonly Node[], isAfresh?: boolean): string;
  /** Other ways to write the text, for when `written` reads as something else. */
  alternatives(written: string): Iterable<string>;
  readsAs(text: string, nodes: readonly Node[]): boolean;
}

const HAS_TAGS = /<\/?[a-z]/i;

/** The other way to write emphasis. */
const withUnderscores = (text: string) =>
  text.replace(
    /(?<![\\*])(\*\*?)(?![\s*])([^*\n]*[^\s*\\])\1(?!\*)/g,
    (_, signs: string, words: string) => '_'.repeat(signs.length) + words + '_'.repeat(signs.length),
  );

/** Larger pieces are written anew: to compare and read them again would hold up the page. */
const MOST_COMPARED = 250_000;
/** Some changes can't be written in markdown, such as a second paragraph in a table's cell. */
const MOST_TRIED = 600_000;

export interface SourceBlocks {
  note(blocks: readonly SourceBlock[]): void;
  write(doc: Node, writer: BlockWriter): string;
}

/**
 * Remembers how each block was written. Untouched blocks are written back as they were, since reading and writing
 * markdown changes more than it should; in the others, only the words that changed are replaced. A block is untouched
 * if the editor still has the same node object for it.
 */
export function createSourceBlocks(): SourceBlocks {
  /** What isn't shown at the start of the text. */
  let lead = '';
  let blocks: readonly SourceBlock[] = [];
  let firstNodes = new Map<Node, number>();

  /** The untouched block that begins at this child. */
  function blockAt(children: readonly Node[], at: number, after: number): number | null {
    const index = firstNodes.get(children[at]!);
    if (index === undefined || index <= after) return null;
    return blocks[index]!.nodes.every((node, offset) => children[at + offset] === node) ? index : null;
  }

  return {
    note(known) {
      lead = '';
      const shown: SourceBlock[] = [];
      for (const block of known) {
        const before = shown.at(-1);
        if (block.nodes.length > 0) shown.push(block);
        else if (before)
          shown[shown.length - 1] = { ...before, tail: before.tail + block.source + block.tail };
        else lead += block.source + block.tail;
      }
      blocks = shown;
      firstNodes = new Map(shown.map(({ nodes }, index) => [nodes[0]!, index]));
    },
    write(doc, writer) {
      const children = doc.children.filter((node) => !isEmptyParagraph(node));
      const pieces: Piece[] = [];
      let kept = -1;
      let changed: Node[] = [];
      const flush = (next: number) => {
        const gone = blocks.slice(kept + 1, next);
        if (changed.length > 0)
          for (const { nodes, stored, first } of pairsOf(changed, gone, kept + 1))
            pieces.push({ ...writeChanged(nodes, stored, writer), ...placeOf(nodes, stored, first) });
        else if (gone.length > 0) pieces.push({ text: '', tail: hiddenIn(gone) });
        changed = [];
      };
      for (let at = 0; at < children.length; ) {
        const index = blockAt(children, at, kept);
        if (index === null) {
          changed.push(children[at++]!);
          continue;
        }
        flush(index);
        const { nodes, source, tail } = blocks[index]!;
        pieces.push({ text: source, tail, first: index, last: index });
        at += nodes.length;
        kept = index;
      }
      flush(blocks.length);
      return joinPieces(lead, pieces, blocks);
    },
  };
}

interface Piece {
  text: string;
  tail: string;
  /** The first and last stored block that it replaces, if it begins and ends with the same kinds as they did. */
  first?: number;
  last?: number;
}

interface ChangedBlocks {
  nodes: readonly Node[];
  /** The stored blocks that they replace, and the index of the first. */
  stored: readonly SourceBlock[];
  first: number;
}

/** If no block was added, removed or turned into another kind, each is written by itself. */
function pairsOf(changed: readonly Node[], gone: readonly SourceBlock[], first: number): ChangedBlocks[] {
  const before = gone.flatMap(({ nodes }) => nodes);
  const isPaired =
    before.length === changed.length && before.every(({ type }, index) => type === changed[index]!.type);
  if (!isPaired) return [{ nodes: changed, stored: gone, first }];
  let at = 0;
  return gone.map((block, index) => ({
    nodes: changed.slice(at, (at += block.nodes.length)),
    stored: [block],
    first: first + index,
  }));
}

/** Blocks of the same kinds are separated by the same signs, so what stood around them can stay. */
function placeOf(nodes: readonly Node[], gone: readonly SourceBlock[], first: number) {
  const before = gone.flatMap((block) => block.nodes);
  const isAlike = [0, -1].every((at) => nodes.at(at)?.type === before.at(at)?.type);
  return isAlike ? { first, last: first + gone.length - 1 } : {};
}

export const isEmptyParagraph = (node: Node) => node.type.name === 'paragraph' && node.content.size === 0;
const hiddenIn = (gone: readonly SourceBlock[]) =>
  gone.flatMap(({ tail }) => (tail.trim() === '' ? [] : [tail.trim()])).join('\n\n');

/** The padding of a table's cell ends up between two words when one is added after it. */
const gapsIn = (text: string) => text.match(/[^\s|] {2,}(?=[^\s|])/g)?.length ?? 0;

function writeChanged(nodes: readonly Node[], gone: readonly SourceBlock[], writer: BlockWriter): Piece {
  const mine = writer.write(nodes, gone.length > 0);
  const tail = gone.at(-1)?.tail ?? '';
  const theirs = gone.map(({ source, tail: between }) => source + between).join('');
  const stored = theirs.slice(0, theirs.length - tail.length);
  const canCompare = mine.length + stored.length <= MOST_COMPARED;
  const forms = function* () {
    const before = gone.flatMap((block) => block.nodes);
    const asHtml = { base: writeAsHtml(before), mine: writeAsHtml(nodes), theirs: stored };
    if (stored !== '') {
      const base = writer.write(before, true);
      const ways = [{ base, mine, theirs: stored }];
      if (stored.includes('_'))
        ways.push({ base: withUnderscores(base), mine: withUnderscores(mine), theirs: stored });
      if (HAS_TAGS.test(stored)) ways.push(asHtml);
      yield* merged(ways);
    }
    yield mine;
    yield* writer.alternatives(mine);
    // In the middle of a word, markdown has no signs for some marks.
    yield* merged([asHtml]);
  };
  const tried = new Set<string>();
  let characters = 0;
  const hasTable = nodes.some(({ type }) => type.name === 'table');
  const mostGaps = hasTable ? Math.max(gapsIn(mine), gapsIn(stored)) : Infinity;
  const isRight = (form: string) => {
    if (tried.has(form) || (characters += form.length) > MOST_TRIED) return false;
    tried.add(form);
    return gapsIn(form) <= mostGaps && writer.readsAs(form, nodes);
  };
  const text = (canCompare && forms().find(isRight)) || mine;
  // A comment between two blocks may have gone with them.
  const lost = gone
    .slice(0, -1)
    .map((block) => block.tail.trim())
    .filter((hidden) => hidden !== '' && !text.includes(hidden));
  return { text, tail: lost.length > 0 ? `\n\n${lost.join('\n\n')}${tail || '\n\n'}` : tail };
}

/** Each link is one piece, since its text can't be changed in all the ways in which it may be written. */
const linksAndWordsOf: TextPieces = (text) =>
  text.match(/!?\[[^\]]*\](?:\([^)]*\)|\[[^\]]*\])?|<[^>\s]+>|https?:\/\/[^\s)>\]]+|[\p{L}\p{N}]+|\s|./gu) ??
  [];

/**
 * First yields the texts that bring the changes into the stored one and touch nothing else. `ways` are the forms in
 * which it may be written.
 */
function* merged(ways: readonly TextVersions[]): Iterable<string> {
  for (const versions of ways) yield* withWordsReplaced(versions);
  const rough: string[] = [];
  for (const piecesOf of [wordsOf, linksAndWordsOf, charactersOf, linesOf])
    for (const versions of ways)
      for (const merge of [mergeLineByLine, mergePieces]) {
        const result = merge(versions, piecesOf, false);
        if (result?.isClean) yield result.text;
        else if (result) rough.push(result.text, merge(versions, piecesOf, true)!.text);
      }
  yield* rough;
}

const MOST_PLACES = 10;

/** In a text with a lot of markup, little else lines up, but the changed words are mostly there as they are. */
function* withWordsReplaced({ base, mine, theirs }: TextVersions): Iterable<string> {
  const [before, after] = [wordsOf(base), wordsOf(mine)];
  const changes = diffSequences(before, after);
  const [first, last] = [changes[0], changes.at(-1)];
  if (!first || !last) return;
  let [from, to] = [first.from, last.to];
  // What was only added is located by the word before it, or else by the one after it.
  const isFound = () => before.slice(from, to).some((word) => /[\p{L}\p{N}]/u.test(word));
  while (from > 0 && !isFound()) from--;
  while (to < before.length && !isFound()) to++;
  const old = before.slice(from, to).join('');
  if (old === '') return;
  const words = after.slice(first.newFrom - (first.from - from), last.newTo + (to - last.to)).join('');
  const expected = before.slice(0, from).join('').split(old).length - 1;
  const pieces = theirs.split(old);
  const places = pieces.slice(1).map((_, place) => place);
  places.sort((a, b) => Math.abs(a - expected) - Math.abs(b - expected));
  for (const place of places.slice(0, MOST_PLACES))
    yield pieces.slice(0, place + 1).join(old) + words + pieces.slice(place + 1).join(old);
}

/** A word may have been added next to signs that only the stored text has, on either side of them. */
function mergePieces(versions: TextVersions, piecesOf: TextPieces, isReversed: boolean) {
  let isClean = true;
  const text = mergeTexts(versions, piecesOf, ({ base, mine, theirs }) => {
    isClean = false;
    if (base !== '') return mine;
    return isBehind(mine, theirs) === isReversed ? mine + theirs : theirs + mine;
  });
  return { text, isClean };
}

/** Added words and marks go inside the tags around them, and the end of a paragraph outside. */
function isBehind(added: string, stored: string): boolean {
  const tag = /^<(\/?)[a-z]/i.exec(stored);
  return tag !== null && (tag[1] === '/') === added.includes('\n');
}

/** Mostly, a text that is written anew has the same lines, however much they differ. */
function mergeLineByLine({ base, mine, theirs }: TextVersions, piecesOf: TextPieces, isReversed: boolean) {
  const [before, own, stored] = [base.split('\n'), mine.split('\n'), theirs.split('\n')];
  if (before.length !== own.length || before.length !== stored.length) return null;
  const lines = before.map((line, at) =>
    mergePieces({ base: line, mine: own[at]!, theirs: stored[at]! }, piecesOf, isReversed),
  );
  return { text: lines.map(({ text }) => text).join('\n'), isClean: lines.every(({ isClean }) => isClean) };
}

function joinPieces(lead: string, pieces: readonly Piece[], blocks: readonly SourceBlock[]): string {
  let written = lead;
  const shown = pieces.filter(({ text, tail }) => text !== '' || tail !== '');
  for (const [at, { text, tail, last }] of shown.entries()) {
    const next = shown[at + 1];
    written += text;
    if (!next) {
      const end = /\s*$/.exec(blocks.at(-1)?.tail ?? '\n')![0];
      return last === blocks.length - 1 ? written + tail : (written + tail).trimEnd() + end;
    }
    const isAsBefore = last !== undefined && next.first === last + 1;
    written += isAsBefore || /\n[ \t]*\n\s*$/.test(tail) ? tail : `${tail.trimEnd()}\n\n`;
  }
  return written;
}
