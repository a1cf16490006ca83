import type { Editor } from '@tiptap/core';
import type { Transaction } from '@tiptap/pm/state';
import { TextSelection } from '@tiptap/pm/state';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';

export type ActionSource = 'button' | 'keyboard';

/** Something to do with what is selected in a document. */
export interface ToolbarAction {
  key: string;
  label: string;
  /** As people read it. */
  shortcut?: string;
  /** Returns whether it did something. */
  execute(editor: Editor, source: ActionSource): boolean;
  /** Actions of one group stand together. */
  group?: string;
  isActive?(editor: Editor): boolean;
  disabled?: boolean;
  hidden?: boolean;
  /** Such as `Mod-b`. */
  keybinding?: string;
  /** `preserve`: the same text stays selected. */
  selectionBehavior?: 'preserve';
  presentation?: 'icon-only' | 'default';
  icon?: IconName;
}

export type NormalizedToolbarAction = Omit<
  ToolbarAction,
  'disabled' | 'hidden' | 'presentation' | 'keybinding'
> & {
  disabled: boolean;
  hidden: boolean;
  presentation: 'icon-only' | 'default';
  /** `canonical` is the same for all ways to write it. */
  keybinding?: { input: string; canonical: string };
};

const isApple = () => /Mac|iP(hone|[oa]d)/.test(navigator.platform);

function modifierOf(name: string): 'Alt' | 'Ctrl' | 'Meta' | 'Shift' {
  if (/^(cmd|meta|m)$/i.test(name)) return 'Meta';
  if (/^a(lt)?$/i.test(name)) return 'Alt';
  if (/^(c|ctrl|control)$/i.test(name)) return 'Ctrl';
  if (/^s(hift)?$/i.test(name)) return 'Shift';
  if (/^mod$/i.test(name)) return isApple() ? 'Meta' : 'Ctrl';
  throw new Error(`Unrecognized modifier name: ${name}`);
}

export function canonicalKeybinding(description: string): string {
  // The key itself may be the hyphen.
  const parts = description.split(/-(?!$)/);
  const key = parts.pop() ?? '';
  const held = new Set(parts.map(modifierOf));
  const prefix = (['Shift', 'Meta', 'Ctrl', 'Alt'] as const).filter((modifier) => held.has(modifier));
  return [...prefix, key === 'Space' ? ' ' : key].join('-');
}

export function normalizeToolbarAction({
  disabled = false,
  hidden = false,
  presentation,
  keybinding,
  ...action
}: ToolbarAction): NormalizedToolbarAction {
  return {
    ...action,
    disabled,
    hidden,
    presentation: presentation === 'icon-only' ? 'icon-only' : 'default',
    ...(keybinding &&
      !disabled && { keybinding: { input: keybinding, canonical: canonicalKeybinding(keybinding) } }),
  };
}

/**
 * Returns whether the action did something. Marks that are added or removed move the text, and the selection moves
 * along.
 */
export function runToolbarAction(
  action: NormalizedToolbarAction,
  editor: Editor,
  source: ActionSource,
): boolean {
  if (action.disabled) return false;
  const { to } = editor.state.selection;
  let { anchor, head } = editor.state.selection;
  const follow = ({ transaction: { mapping } }: { transaction: Transaction }) => {
    anchor = mapping.map(anchor);
    head = mapping.map(head);
  };
  const keeps = action.selectionBehavior === 'preserve';
  if (keeps) editor.on('transaction', follow);
  try {
    if (!action.execute(editor, source)) return false;
  } finally {
    editor.off('transaction', follow);
  }
  const select = (from: number, until: number) => {
    const { doc, tr } = editor.state;
    editor.view.dispatch(tr.setSelection(TextSelection.between(doc.resolve(from), doc.resolve(until))));
  };
  if (keeps) select(anchor, head);
  else if (source === 'button')
    select(Math.min(to, editor.state.doc.content.size), Math.min(to, editor.state.doc.content.size));
  return true;
}
