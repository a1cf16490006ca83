import { writtenLink } from '../../../client/rich-text/promptDocument.ts';
import { realAddressBehind } from '../../../platform/clipboard/pastedLinks.ts';
import { pastedFilesOf } from './pastedFiles.ts';

const BEFORE_LINK = '\0';

/** The plain text, with the addresses that only its HTML has. */
function textWithAddresses(clipboard: DataTransfer): string {
  const text = clipboard.getData('text/plain');
  const { body } = new DOMParser().parseFromString(clipboard.getData('text/html'), 'text/html');
  const links = [...body.querySelectorAll('a')];
  for (const link of links) link.before(BEFORE_LINK);
  const pieces = body.textContent.split(BEFORE_LINK);
  let written = text;
  // From the last one on, so that places stay where they were.
  for (const [index, link] of [...links.entries()].toReversed()) {
    const words = link.textContent.trim();
    const href = link.getAttribute('href') ?? '';
    if (words === '' || !/^(?:https?|mailto):/i.test(href)) continue;
    // The words may stand before the link, too, as in “Where? Here”.
    const before = pieces.slice(0, index + 1).join('');
    const at = text.split(words, before.split(words).length).join(words).length;
    if (!text.startsWith(words, at)) continue;
    const address = realAddressBehind(link) ?? writtenLink(words, href);
    written = written.slice(0, at) + address + written.slice(at + words.length);
  }
  return written;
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
  // Unlike a new value, this can be undone.
  else document.execCommand('insertText', false, text);
}
