import type { PdfDocument } from './documentStore.ts';

/** `lineEnd` stands after the last word of each line. */
export async function textOfPage(doc: PdfDocument, pageNumber: number, lineEnd: string): Promise<string> {
  const { items } = await (await doc.getPage(pageNumber)).getTextContent();
  return items.map((item) => ('str' in item ? item.str + (item.hasEOL ? lineEnd : '') : '')).join('');
}
