import { useEffect, useState } from 'react';
import type { PdfDocument } from './documentStore.ts';

/** So that a search doesn't run anew for every page. */
const PAGES_AT_ONCE = 25;

/** The texts of all pages, while a search needs them. The first are there before the last have been read. */
export function usePageTexts(doc: PdfDocument, isWanted: boolean): readonly string[] {
  const [texts, setTexts] = useState<readonly string[]>([]);
  useEffect(() => {
    if (!isWanted) return undefined;
    let isGone = false;
    void (async () => {
      const read: string[] = [];
      for (let page = 1; page <= doc.numPages && !isGone; page++) {
        const { items } = await (await doc.getPage(page)).getTextContent();
        // As the page's own layer has it, or matches would change places once it is drawn.
        read.push(items.map((item) => ('str' in item ? item.str : '')).join(''));
        if (!isGone && (page % PAGES_AT_ONCE === 0 || page === doc.numPages)) setTexts([...read]);
      }
    })().catch(() => {
      // A page that can't be read isn't searched, nor what follows it.
    });
    return () => {
      isGone = true;
      setTexts([]);
    };
  }, [doc, isWanted]);
  return texts;
}
