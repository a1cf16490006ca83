import { type Command, Extension } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { type EditorState, Plugin, PluginKey, TextSelection, type Transaction } from '@tiptap/pm/state';
import { Decoration, DecorationSet, type EditorView } from '@tiptap/pm/view';
import { lowerForFind, occurrencesOf } from '../chat/find/rowText.ts';
import { texts } from '../platform/messages/activeCatalog.ts';

export interface RichTextSearch {
  query: string;
  matches: readonly { from: number; to: number }[];
  /** -1 while no match is the current one. */
  currentIndex: number;
}

declare module '@tiptap/core' {
  interface Commands<ReturnType> {
    richTextSearch: {
      setRichTextSearchQuery(query: string): ReturnType;
      selectNextRichTextSearchResult(): ReturnType;
      selectPreviousRichTextSearchResult(): ReturnType;
      clearRichTextSearchQuery(): ReturnType;
    };
  }
}

const searchKey = new PluginKey<RichTextSearch>('richTextSearch');
const NOTHING: RichTextSearch = { query: '', matches: [], currentIndex: -1 };

export const searchOf = (state: EditorState): RichTextSearch => searchKey.getState(state) ?? NOTHING;

function searchIn(doc: Node, query: string, currentIndex: number): RichTextSearch {
  const { locale } = texts.get();
  const lowered = lowerForFind(query, locale);
  const matches: { from: number; to: number }[] = [];
  doc.descendants((node, position) => {
    // The text of a data block is folded away.
    if (!node.isTextblock || node.type.name === 'dataFence') return node.type.name !== 'dataFence';
    const text = node.textBetween(0, node.content.size, '', ' ');
    for (const at of occurrencesOf(lowered, loweredInPlace(text, locale))) {
      const from = position + 1 + at;
      matches.push({ from, to: from + lowered.length });
    }
    return false;
  });
  return {
    query,
    matches,
    currentIndex: matches.length === 0 ? -1 : Math.min(currentIndex, matches.length - 1),
  };
}

/** Lowercases each character in its place. A few would get longer, and stay as they are. */
function loweredInPlace(text: string, locale: string): string {
  const lowered = lowerForFind(text, locale);
  if (lowered.length === text.length) return lowered;
  return text.replace(/./gsu, (character) => {
    const own = lowerForFind(character, locale);
    return own.length === character.length ? own : character;
  });
}

function showState(tr: Transaction, nextState: RichTextSearch): Transaction {
  const match = nextState.matches[nextState.currentIndex];
  if (match) tr.setSelection(TextSelection.create(tr.doc, match.from, match.to));
  return tr.setMeta(searchKey, { nextState });
}

const drawn = new WeakMap<RichTextSearch, DecorationSet>();

/** The editor asks several times for each change, and would have to compare each new set. */
function marksOf(search: RichTextSearch, doc: Node): DecorationSet {
  const { matches, currentIndex } = search;
  if (matches.length === 0) return DecorationSet.empty;
  const known = drawn.get(search);
  if (known) return known;
  const marks = matches.map(({ from, to }, index) =>
    Decoration.inline(from, to, {
      class: 'tamb-document-match',
      'data-current': `${index === currentIndex}`,
    }),
  );
  const set = DecorationSet.create(doc, marks);
  drawn.set(search, set);
  return set;
}

const step =
  (by: 1 | -1): Command =>
  ({ state, tr, dispatch }) => {
    const search = searchOf(state);
    const count = search.matches.length;
    if (count === 0) return false;
    const currentIndex = (Math.max(search.currentIndex, by < 0 ? 0 : -1) + by + count) % count;
    if (dispatch) showState(tr, { ...search, currentIndex });
    return true;
  };

export const RichTextSearchExtension = Extension.create({
  name: 'richTextSearch',
  addCommands: () => ({
    setRichTextSearchQuery:
      (query) =>
      ({ tr, dispatch }) => {
        if (dispatch) showState(tr, searchIn(tr.doc, query, 0));
        return true;
      },
    selectNextRichTextSearchResult: () => step(1),
    selectPreviousRichTextSearchResult: () => step(-1),
    clearRichTextSearchQuery:
      () =>
      ({ tr, dispatch }) => {
        if (dispatch) showState(tr, NOTHING);
        return true;
      },
  }),
  addProseMirrorPlugins: () => [
    new Plugin<RichTextSearch>({
      key: searchKey,
      state: {
        init: () => NOTHING,
        apply(tr, search) {
          const meta = tr.getMeta(searchKey) as { nextState: RichTextSearch } | undefined;
          if (meta) return meta.nextState;
          return tr.docChanged && search.query !== ''
            ? searchIn(tr.doc, search.query, Math.max(0, search.currentIndex))
            : search;
        },
      },
      props: {
        decorations: (state) => marksOf(searchOf(state), state.doc),
      },
    }),
  ],
});

/** Keeps the current match in view while the user steps through them. */
export const searchScrollPlugin = (scroller: { readonly current: HTMLElement | null }) =>
  new Plugin({
    view: () => ({
      update(view: EditorView, before: EditorState) {
        const [search, previous] = [searchOf(view.state), searchOf(before)];
        const match = search.matches[search.currentIndex];
        const isSame =
          search.query === previous.query &&
          search.currentIndex === previous.currentIndex &&
          search.matches.length === previous.matches.length;
        const { from, to } = view.state.selection;
        if (isSame || search.query === '' || match?.from !== from || match.to !== to) return;
        const container = scroller.current;
        if (!container) return;
        const place = view.coordsAtPos(from);
        const { top, bottom } = container.getBoundingClientRect();
        if (place.top < top + MARGIN_PX || place.bottom > bottom - MARGIN_PX)
          container.scrollBy({ top: place.top - (top + bottom) / 2 });
      },
    }),
  });

/** The search bar lies over the first lines. */
const MARGIN_PX = 72;
