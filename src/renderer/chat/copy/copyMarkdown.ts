import { writeClipboard } from '../../platform/clipboard/writeClipboard.ts';

/** Copies the markdown for plain fields, and HTML for word processors. */
export async function copyMarkdown(markdown: string): Promise<void> {
  const { htmlOfMarkdown } = await import('./markdownHtml.ts');
  await writeClipboard({ text: markdown, html: htmlOfMarkdown(markdown) });
}
