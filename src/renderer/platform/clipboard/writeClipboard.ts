/** A text, one that is still to come, or one that also has a form with markup. */
export type ClipboardValue = string | Promise<string> | { text: string; html: string | null };

/** A browser takes only from the window in front what begins later than the press, and the user may be about to paste. */
const writeLate = (text: Promise<string>) => {
  const type = 'text/plain';
  const content = text.then((words) => new Blob([words], { type }));
  return navigator.clipboard.write([new ClipboardItem({ [type]: content })]);
};

export async function writeClipboard(value: ClipboardValue): Promise<void> {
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
