import type { EditCommand, EditSubject } from './editSubject.ts';

/** By the browser's own commands, so that editors hear the same events as from the keys, and undo knows of it. */
export async function runEditCommand(command: EditCommand, { field, restore }: EditSubject): Promise<void> {
  const clipboardData = command === 'paste' ? await readClipboard() : null;
  restore();
  if (!clipboardData) return void document.execCommand(command);
  // Pages have no command for pasting. An editor takes the event, and a plain field gets the text.
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  const text = clipboardData.getData('text/plain');
  if (!field?.dispatchEvent(paste) || !text) return;
  document.execCommand('insertText', false, text);
  // What is typed next would be undone together with it, unless the caret has moved.
  for (const way of ['backward', 'forward']) getSelection()?.modify('move', way, 'character');
}

async function readClipboard(): Promise<DataTransfer> {
  const data = new DataTransfer();
  for (const item of await navigator.clipboard.read())
    for (const type of item.types) {
      const content = await item.getType(type);
      if (type.startsWith('text/')) data.setData(type, await content.text());
      else data.items.add(new File([content], type.replace('/', '.'), { type }));
    }
  return data;
}
