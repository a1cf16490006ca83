import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';

/** A text, the promise of one, or a text that also has a form with markup. */
export type ClipboardValue = string | Promise<string> | { text: string; html: string | null };

/** After this time, the user has gone on, and may have copied something in another program. */
const patience = createDeadlinePolicy({ name: 'late-copy', timeoutMs: 10_000 });
let newerCopy = new AbortController();

/** What was copied last is what the user wants to paste, also when an earlier text is still to come. */
function dropLateText(): void {
  newerCopy.abort();
  newerCopy = new AbortController();
}

/**
 * Begins to write at once: a browser takes a later write only from the window in front, and the user may be about to
 * paste elsewhere.
 */
const writeLate = (text: Promise<string>) => {
  const type = 'text/plain';
  const { signal } = newerCopy;
  // Code that only asks what there is to copy, such as the edit menu, sends an event that isn't trusted.
  const onCopy = ({ isTrusted }: Event) => isTrusted && dropLateText();
  for (const copying of ['copy', 'cut']) addEventListener(copying, onCopy, { signal });
  const content = patience.run(() => text, signal).then((words) => new Blob([words], { type }));
  // If the write is refused at once, nobody else handles a failure of `content`.
  content.catch(() => {});
  return navigator.clipboard.write([new ClipboardItem({ [type]: content })]);
};

export async function writeClipboard(value: ClipboardValue): Promise<void> {
  dropLateText();
  if (value instanceof Promise) return writeLate(value);
  const { text, html } = typeof value === 'string' ? { text: value, html: null } : value;
  if (html !== null) {
    const form = (type: string, content: string) => ({ [type]: new Blob([content], { type }) });
    try {
      const item = new ClipboardItem({ ...form('text/plain', text), ...form('text/html', html) });
      return await navigator.clipboard.write([item]);
    } catch {
      // The plain text is better than nothing.
    }
  }
  await navigator.clipboard.writeText(text);
}
