import { writeClipboard } from '../../platform/clipboard/writeClipboard.ts';

/** For plain fields as it is written, and for word processors as it is shown. */
export async function copyMarkdown(markdown: string): Promise<void> {
  const { htmlOfMarkdown } = await import('./markdownHtml.ts');
  await writeClipboard({ text: markdown, html: htmlOfMarkdown(markdown) });
}
