import { writtenLink } from '../../../client/rich-text/promptDocument.ts';
import { isRenderedMarkdown } from '../../../platform/clipboard/renderedMarkdown.ts';
import { realAddressBehind } from '../../../platform/clipboard/pastedLinks.ts';
import { pastedFilesOf } from './pastedFiles.ts';

const LINK_EDGE = '\0';

/** The plain text, with the addresses that only its HTML has. */
function textWithAddresses(clipboard: DataTransfer): string {
  const text = clipboard.getData('text/plain');
  const html = clipboard.getData('text/html');
  if (!/<a\s/i.test(html) || isRenderedMarkdown(clipboard)) return text;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const links = [...body.querySelectorAll('a')];
  for (const link of links) {
    link.before(LINK_EDGE);
    link.after(LINK_EDGE);
  }
  const pieces = body.textContent.replace(/\s+/g, ' ').split(LINK_EDGE);
  let written = '';
  let rest = text;
  /** The HTML's text between the last link that was found and the next. */
  let between = '';
  for (const [index, link] of links.entries()) {
    const words = pieces[2 * index + 1]?.trim() ?? '';
    const href = link.getAttribute('href') ?? '';
    between += pieces[2 * index];
    // The plain text of a copied Bot message already has its addresses.
    const isMissing = /^(?:https?|mailto):/i.test(href) && !text.includes(`](${href})`);
    // The words may stand before the link, too, as in “Where? Here”.
    const at = words === '' ? -1 : rest.split(words, between.split(words).length).join(words).length;
    if (isMissing && at >= 0 && rest.startsWith(words, at)) {
      written += rest.slice(0, at) + (realAddressBehind(link) ?? writtenLink(words, href));
      rest = rest.slice(at + words.length);
      between = '';
    } else between += words;
  }
  return written + rest;
}

/**
 * Inserts as an undo step of its own, like the browser's own paste. With `insertText`, undo would also take back what
 * was typed before.
 */
function insertPasted(text: string): void {
  const words = document.createElement('p');
  words.textContent = text;
  document.execCommand('insertHTML', false, words.innerHTML);
}

/** For a field that shows no links. */
export function pasteIntoPlainField(
  event: Pick<ClipboardEvent, 'clipboardData' | 'preventDefault'>,
  onFiles: (files: File[]) => void,
): void {
  const { clipboardData } = event;
  if (!clipboardData) return;
  const files = pastedFilesOf(clipboardData);
  const text = textWithAddresses(clipboardData);
  if (files.length === 0 && text === clipboardData.getData('text/plain')) return;
  event.preventDefault();
  if (files.length > 0) onFiles(files);
  else insertPasted(text);
}
