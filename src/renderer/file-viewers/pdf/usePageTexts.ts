import { useEffect, useState } from 'react';
import type { PdfDocument } from './documentStore.ts';
import { textOfPage } from './pageTexts.ts';

/** So that a search doesn't run anew for every page. */
const PAGES_AT_ONCE = 25;

/** The same as in the page's own text layer, or matches would move once the page is drawn. */
const LINE_END = ' ';

/** The texts of all pages, while a search needs them. The first are there before the last have been read. */
export function usePageTexts(doc: PdfDocument, isWanted: boolean): readonly string[] {
  const [texts, setTexts] = useState<readonly string[]>([]);
  useEffect(() => {
    if (!isWanted) return undefined;
    let isGone = false;
    void (async () => {
      const read: string[] = [];
      while (read.length < doc.numPages && !isGone) {
        const count = Math.min(PAGES_AT_ONCE, doc.numPages - read.length);
        const first = read.length + 1;
        read.push(
          ...(await Promise.all(
            Array.from({ length: count }, (_, at) => textOfPage(doc, first + at, LINE_END)),
          )),
        );
        if (!isGone) setTexts([...read]);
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
