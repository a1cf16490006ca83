/** A text, or one that also has a form with markup. */
export type ClipboardValue = string | { text: string; html: string | null };

export async function writeClipboard(value: ClipboardValue): Promise<void> {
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
