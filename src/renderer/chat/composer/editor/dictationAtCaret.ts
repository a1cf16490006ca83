import { closeHistory } from '@tiptap/pm/history';
import type { Node } from '@tiptap/pm/model';
import { Plugin, PluginKey, Selection } from '@tiptap/pm/state';
import { Decoration, DecorationSet, type EditorView } from '@tiptap/pm/view';
import { wordGap } from '../../../../foundation/plain-text/wordGap.ts';

/**
 * Words that are being spoken stand in the text without being part of it: the service still changes them, the draft
 * doesn't have them yet, and the user may go on typing around them. Their place moves along with what is typed.
 */
export interface DictatedWords {
  /** The words will stand where the caret is now. */
  begin(): void;
  show(text: string): void;
  /** Writes the words into the text. False when no dictation is under way here. */
  write(text: string): boolean;
  end(): void;
}

interface Dictated {
  at: number;
  text: string;
  /** How much of the text was the same last time, and so will hardly change. */
  settled: number;
}

const key = new PluginKey<Dictated | null>('dictatedWords');

function placeIn(doc: Node, at: number): number {
  const isInText = at > 0 && at <= doc.content.size && doc.resolve(at).parent.isTextblock;
  return isInText ? at : Selection.atEnd(doc).to;
}

const neighbours = (doc: Node, at: number): [before: string, after: string] => {
  const { parent, parentOffset } = doc.resolve(at);
  const between = (from: number, to: number) => parent.textBetween(from, to, undefined, '\uFFFC');
  return [between(0, parentOffset), between(parentOffset, parent.content.size)];
};

export const dictatedWordsPlugin = () =>
  new Plugin<Dictated | null>({
    key,
    state: {
      init: () => null,
      apply(tr, dictated) {
        const next: Dictated | null | undefined = tr.getMeta(key);
        if (next !== undefined) return next;
        if (!dictated || !tr.docChanged) return dictated;
        // What is typed at the same place comes after what was said before.
        return { ...dictated, at: placeIn(tr.doc, tr.mapping.map(dictated.at, -1)) };
      },
    },
    props: {
      decorations(state) {
        const dictated = key.getState(state);
        if (!dictated?.text) return null;
        const draw = () => {
          const words = document.createElement('span');
          const settled = document.createElement('span');
          words.className = 'tamb-dictated-words';
          const [before, after] = neighbours(state.doc, dictated.at);
          settled.textContent = wordGap(before, dictated.text) + dictated.text.slice(0, dictated.settled);
          words.append(
            settled,
            dictated.text.slice(dictated.settled),
            after && wordGap(dictated.text, after),
          );
          return words;
        };
        const widget = Decoration.widget(dictated.at, draw, {
          side: -1,
          key: `${dictated.settled}:${dictated.text}`,
        });
        return DecorationSet.create(state.doc, [widget]);
      },
    },
  });

/** Whole words only: the last one may still grow. */
function sharedWords(before: string, text: string): number {
  let length = 0;
  while (length < before.length && before[length] === text[length]) length++;
  return length === text.length ? length : text.lastIndexOf(' ', length) + 1;
}

export function createDictatedWords(view: EditorView): DictatedWords {
  const put = (dictated: Dictated | null) => view.dispatch(view.state.tr.setMeta(key, dictated));
  const isGone = () => view.isDestroyed;
  return {
    begin() {
      if (!isGone()) put({ at: placeIn(view.state.doc, view.state.selection.to), text: '', settled: 0 });
    },
    show(text) {
      if (isGone()) return;
      // The chat was left meanwhile, and is here again.
      const before = key.getState(view.state) ?? { at: Selection.atEnd(view.state.doc).to, text: '' };
      put({ at: before.at, text, settled: sharedWords(before.text, text) });
    },
    write(text) {
      const dictated = isGone() ? null : key.getState(view.state);
      if (!dictated) return false;
      const [before, after] = neighbours(view.state.doc, dictated.at);
      const words = wordGap(before, text) + text + (after && wordGap(text, after));
      const tr = view.state.tr.insertText(words, dictated.at).setMeta(key, null);
      view.dispatch(closeHistory(tr).scrollIntoView());
      return true;
    },
    end() {
      if (!isGone() && key.getState(view.state)) put(null);
    },
  };
}
