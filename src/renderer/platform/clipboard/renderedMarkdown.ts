/** Marks HTML that only draws the markdown beside it, for programs that can't read markdown. */
const DRAWN_MARKDOWN = 'data-tamb-drawn-markdown';

export function markAsRenderedMarkdown(content: Element): void {
  content.firstElementChild?.setAttribute(DRAWN_MARKDOWN, '');
}

export const isRenderedMarkdown = (clipboard: DataTransfer): boolean =>
  clipboard.getData('text/html').includes(DRAWN_MARKDOWN);

interface PastingEditor {
  pasteText(text: string, event: ClipboardEvent): boolean;
}

/** Has the editor read the markdown itself, as if nothing else had been copied. */
export function pasteMarkdownSource(editor: PastingEditor, clipboard: DataTransfer | null): boolean {
  if (!clipboard || !isRenderedMarkdown(clipboard)) return false;
  const text = clipboard.getData('text/plain');
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', text);
  return editor.pasteText(text, new ClipboardEvent('paste', { clipboardData }));
}
