import { focusedElement } from '../input/focusedElement.ts';

export type EditCommand = 'cut' | 'copy' | 'paste' | 'selectAll';

/** What was right-clicked: a field, selected text outside of any field, or what a view marks in its own way. */
export interface EditSubject {
  field: HTMLElement | null;
  /** What has the focus, and gets it back from the menu. */
  focused: HTMLElement | null;
  /** The commands to show, and whether each can be used. */
  commands: readonly (readonly [EditCommand, boolean])[];
  /** Text that a view copies in its own way, such as cells. The browser’s command needs selected text. */
  copied?: string;
  /** Brings focus and selection back to where they were. */
  restore(): void;
}

const TEXT_INPUTS = ['text', 'search', 'url', 'tel', 'email', 'password', 'number'];

/** Null where there is nothing to edit or copy. */
export function editSubjectAt(target: Element): EditSubject | null {
  const selection = getSelection();
  if (!selection) return null;
  const hasText = selection.toString() !== '';
  const isInput = target instanceof HTMLInputElement && TEXT_INPUTS.includes(target.type);
  if (isInput || target instanceof HTMLTextAreaElement) {
    if (target.disabled) return null;
    const can = { read: hasText && target.type !== 'password', write: !target.readOnly };
    // A text field remembers its selection by itself.
    const restore = () => target.focus({ preventScroll: true });
    return { field: target, focused: target, commands: fieldCommands(can, target.value !== ''), restore };
  }

  const range = selection.rangeCount > 0 ? selection.getRangeAt(0).cloneRange() : null;
  // Chips in an editor are not editable themselves, and belong to it all the same.
  const field = target.closest<HTMLElement>('[contenteditable]:not([contenteditable="false"])');
  const focused = field ?? focusedElement();
  const restore = () => {
    focused?.focus({ preventScroll: true });
    if (range)
      selection.setBaseAndExtent(
        range.startContainer,
        range.startOffset,
        range.endContainer,
        range.endOffset,
      );
  };
  if (field) {
    const can = { read: !selection.isCollapsed, write: true };
    return { field, focused, commands: fieldCommands(can, field.textContent !== ''), restore };
  }
  const commands = [['copy', true]] as const;
  // What is selected in a frame isn't the document's selection, which may well be elsewhere.
  const isFrame = target instanceof HTMLIFrameElement;
  if (hasText && !isFrame)
    return range?.intersectsNode(target) ? { field, focused, commands, restore } : null;
  // A view that is asked about selected pictures, such as scanned pages, may write to the clipboard by itself.
  const copied = (isFrame || selection.isCollapsed) && viewsCopyAt(target);
  return copied ? { field, focused, commands, copied, restore } : null;
}

function viewsCopyAt(target: Element): string {
  const clipboardData = new DataTransfer();
  target.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true }));
  return clipboardData.getData('text/plain');
}

const fieldCommands = (can: { read: boolean; write: boolean }, hasContent: boolean) =>
  [
    ['cut', can.read && can.write],
    ['copy', can.read],
    ['paste', can.write],
    ['selectAll', hasContent],
  ] as const;
