import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';

/** A text, one that is still to come, or one that also has a form with markup. */
export type ClipboardValue = string | Promise<string> | { text: string; html: string | null };

/** Later, the user has gone on, and may have copied something in another program. */
const patience = createDeadlinePolicy({ name: 'late-copy', timeoutMs: 10_000 });
let newerCopy = new AbortController();

/** What was copied last is what the user wants to paste, also when an earlier text is still to come. */
function dropLateText(): void {
  newerCopy.abort();
  newerCopy = new AbortController();
}

/** A browser takes only from the window in front what begins later than the press, and the user may be about to paste. */
const writeLate = (text: Promise<string>) => {
  const type = 'text/plain';
  const { signal } = newerCopy;
  // Whoever only asks what there is to copy, such as the edit menu, sends an event that isn't the browser's.
  const onCopy = ({ isTrusted }: Event) => isTrusted && dropLateText();
  for (const copying of ['copy', 'cut']) addEventListener(copying, onCopy, { signal });
  const content = patience.run(() => text, signal).then((words) => new Blob([words], { type }));
  // A write that is refused at once leaves nobody to see how this ends.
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
