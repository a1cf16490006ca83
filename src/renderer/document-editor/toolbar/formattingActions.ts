import { type Editor, getMarkRange } from '@tiptap/core';
import { keydownHandler } from '@tiptap/pm/keymap';
import { TextSelection } from '@tiptap/pm/state';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { hotkeyText } from '../../platform/input/hotkeyText.ts';
import { text } from './messages.ts';
import { type ActionSource, type NormalizedToolbarAction, normalizeToolbarAction } from './toolbarAction.ts';

export type FormattingMark = 'bold' | 'italic' | 'strike' | 'code' | 'link';

interface FormattingEntry {
  mark: FormattingMark;
  label: keyof typeof text;
  icon: IconName;
  keybinding: string;
  group: string;
  toggle?(editor: Editor): boolean;
}

const ENTRIES: readonly FormattingEntry[] = [
  {
    mark: 'bold',
    label: 'bold',
    icon: 'bold',
    keybinding: 'Mod-b',
    group: 'marks',
    toggle: (editor) => editor.chain().focus().toggleBold().run(),
  },
  {
    mark: 'italic',
    label: 'italic',
    icon: 'italic',
    keybinding: 'Mod-i',
    group: 'marks',
    toggle: (editor) => editor.chain().focus().toggleItalic().run(),
  },
  {
    mark: 'strike',
    label: 'strike',
    icon: 'strikethrough',
    keybinding: 'Mod-Shift-s',
    group: 'marks',
    toggle: (editor) => editor.chain().focus().toggleStrike().run(),
  },
  {
    mark: 'code',
    label: 'code',
    icon: 'code',
    keybinding: 'Mod-e',
    group: 'marks',
    toggle: (editor) => editor.chain().focus().toggleCode().run(),
  },
  { mark: 'link', label: 'link', icon: 'link', keybinding: 'Mod-k', group: 'link' },
];

/** Takes the keys of the marks, and does nothing. Elsewhere, the key for links is the app's own search. */
export const takeMarkKey = keydownHandler(
  Object.fromEntries(ENTRIES.flatMap(({ toggle, keybinding }) => (toggle ? [[keybinding, () => true]] : []))),
);

export interface FormattingOptions {
  say: Texts['say'];
  isMac: boolean;
  /** All, unless given. */
  actions?: readonly FormattingMark[];
  onUserFormattingAction?(source: ActionSource): void;
  openLinkEditor: ((editor: Editor) => void) | null;
}

export function formattingActions(options: FormattingOptions): NormalizedToolbarAction[] {
  const { say, isMac, actions, onUserFormattingAction, openLinkEditor } = options;
  return ENTRIES.filter(
    ({ mark }) => (actions?.includes(mark) ?? true) && (mark !== 'link' || openLinkEditor !== null),
  ).map(({ mark, label, toggle, ...entry }) =>
    normalizeToolbarAction({
      ...entry,
      key: `format-${mark}`,
      label: say(text[label]),
      shortcut: hotkeyText(entry.keybinding.replaceAll('-', '+'), isMac, say),
      presentation: 'icon-only',
      selectionBehavior: 'preserve',
      isActive: (editor) => editor.isActive(mark),
      execute(editor, source) {
        if (!editor.isEditable) return false;
        if (!toggle) {
          openLinkEditor?.(editor);
          return true;
        }
        const hasChanged = toggle(editor);
        if (hasChanged) onUserFormattingAction?.(source);
        return hasChanged;
      },
    }),
  );
}

export interface LinkRange {
  from: number;
  to: number;
  href: string;
}

/** The first link that the selection touches, whole. */
export function findLinkAtSelection({ state }: Editor): LinkRange | null {
  const type = state.schema.marks.link;
  const { selection, doc } = state;
  if (!type || !(selection instanceof TextSelection)) return null;
  let found: LinkRange | null = null;
  doc.nodesBetween(selection.from, selection.to, (node, position) => {
    const mark = found ? undefined : type.isInSet(node.marks);
    if (!mark) return !found;
    const range = getMarkRange(doc.resolve(position + 1), type, mark.attrs) ?? {
      from: position,
      to: position + node.nodeSize,
    };
    const { href } = mark.attrs;
    found = { from: range.from, to: range.to, href: typeof href === 'string' ? href : '' };
    return false;
  });
  return found;
}
