import type { Element, Root, RootContent } from 'hast';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { lazy } from '../../../foundation/lazy.ts';
import { cutIntoPieces, type Piece } from '../../chat/markdown/pieces/cutIntoPieces.ts';
import {
  type DefinitionUser,
  definitionsIn,
  notesOf,
  preambleOf,
  referencesIn,
  type SharedDefinitions,
  shareDefinitions,
} from '../../chat/markdown/pieces/definitions.ts';
import { isTooCostlyToParse, withoutEndlessBlanks } from '../../chat/markdown/pieces/pieceLimits.ts';
import { parseMarkdown } from '../../chat/markdown/plugins.ts';
import { guardOrderedListNumbering } from '../../chat/markdown/syntax/listNumbering.ts';

/** Small, so that the top of the file shows soon and drawing a chunk is a short task. */
const CHUNK_CHARACTERS = 2500;
/** A list is split only beyond this length. */
const MOST_CHARACTERS = 16_000;

const userOf = (text: string): DefinitionUser => ({
  definitions: definitionsIn(text),
  references: lazy(() => referencesIn(text)),
});

/** Joins neighbouring pieces. The items of a list stay together up to `MOST_CHARACTERS`. */
function* joinPieces(pieces: Iterable<Piece>): Generator<string> {
  let joined = '';
  for (const { kind, text } of pieces) {
    const isFull =
      joined.length + text.length > CHUNK_CHARACTERS && (kind !== 'item' || joined.length > MOST_CHARACTERS);
    if (joined !== '' && isFull) {
      yield joined;
      joined = '';
    }
    joined += text;
  }
  if (joined !== '') yield joined;
}

const asWritten = (text: string): Element => ({
  type: 'element',
  tagName: 'p',
  properties: { className: ['tamb-markdown-plain'], dir: 'auto' },
  children: [{ type: 'text', value: text.trimEnd() }],
});

function parseText(text: string, shared: SharedDefinitions): RootContent[] {
  if (isTooCostlyToParse(text)) {
    const pieces = [...cutIntoPieces(text)];
    return pieces.length > 1 ? pieces.flatMap((piece) => parseText(piece.text, shared)) : [asWritten(text)];
  }
  const source = preambleOf(userOf(text), shared) + guardOrderedListNumbering(text);
  const parsed = attemptSync(() => parseMarkdown(source, 'prose'));
  return parsed.ok ? parsed.value.children : [asWritten(text)];
}

/** The document as consecutive trees, each made of whole blocks. */
export function* parseMarkdownInChunks(written: string): Generator<Root> {
  const text = withoutEndlessBlanks(written);
  const users = Array.from(cutIntoPieces(text), (piece) =>
    piece.kind === 'fence' ? userOf('') : userOf(piece.text),
  );
  const shared = shareDefinitions(users, false);
  for (const chunk of joinPieces(cutIntoPieces(text)))
    yield { type: 'root', children: parseText(chunk, shared) };

  const notes = notesOf(shared);
  if (notes.length === 0) return;
  const children = parseText(notes.join('\n'), shared).filter((node) => node.type !== 'doctype');
  const section: Element = {
    type: 'element',
    tagName: 'section',
    properties: { className: ['footnotes'] },
    children,
  };
  yield { type: 'root', children: [section] };
}
