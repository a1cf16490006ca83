import { closeHistory } from '@tiptap/pm/history';
import { type EditorState, Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { textFormOf } from '../../../client/rich-text/referenceNodes.ts';
import { isComposingKey } from '../../../platform/input/composingKey.ts';

/** Emoticons that can mean nothing else, as “<3 kg” does. They work before the emoji data has loaded. */
const table = [
  { id: 'slightly_smiling_face', native: '🙂', emoticons: [':)', ':-)'] },
  { id: 'slightly_frowning_face', native: '🙁', emoticons: [':(', ':-('] },
  { id: 'smile', native: '😄', emoticons: [':D', ':-D'] },
  { id: 'wink', native: '😉', emoticons: [';)', ';-)'] },
  { id: 'stuck_out_tongue', native: '😛', emoticons: [':P', ':p', ':-P', ':-p'] },
  { id: 'open_mouth', native: '😮', emoticons: [':O', ':o', ':-O', ':-o'] },
  { id: 'cry', native: '😢', emoticons: [":'("] },
];

export const emojiOfEmoticon = (emoticon: string) =>
  table.find(({ emoticons }) => emoticons.includes(emoticon));

/** Text within backticks is code, which the Bot must read as it was typed. */
export function isInCode(state: EditorState, position: number): boolean {
  const before = state.doc.textBetween(0, position, '\n\n');
  return (before.match(/`+/g)?.length ?? 0) % 2 === 1;
}

function emoticonBefore(state: EditorState, position: number): { from: number; native: string } | null {
  const word = /\S*$/.exec(state.doc.resolve(position).nodeBefore?.text?.slice(-5) ?? '')?.[0] ?? '';
  const emoji = emojiOfEmoticon(word);
  if (!emoji) return null;
  const from = position - word.length;
  const before = state.doc.textBetween(state.doc.resolve(from).start(), from, '\n\n', (leaf) =>
    leaf.type.name === 'hardBreak' ? '\n' : textFormOf({ type: leaf.type.name, attrs: leaf.attrs }),
  );
  return /\S/.test(before.slice(-1)) || isInCode(state, from) ? null : { from, native: emoji.native };
}

/** A step of its own in the history, so that undo brings the emoticon back. */
function replaceEmoticon({ state, dispatch }: EditorView, position: number): void {
  const found = emoticonBefore(state, position);
  if (found) dispatch(closeHistory(state.tr.insertText(found.native, found.from, position)));
}

/** Turns an emoticon into its emoji when a space or Enter ends it. The key then does what it always does. */
export const emoticonPlugin = () =>
  new Plugin({
    props: {
      handleKeyDown(view, event) {
        const { empty, from } = view.state.selection;
        const endsWord = event.key === ' ' || event.key === 'Enter';
        if (endsWord && empty && !isComposingKey(event)) replaceEmoticon(view, from);
        return false;
      },
    },
  });
