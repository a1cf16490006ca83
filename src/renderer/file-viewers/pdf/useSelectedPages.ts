import { type ClipboardEvent, type RefObject, useEffect, useState } from 'react';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { writeClipboard } from '../../platform/clipboard/writeClipboard.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { PdfDocument } from './documentStore.ts';
import { textOfPage } from './pageTexts.ts';

const pageOf = (node: Node | null | undefined) => {
  const element = node instanceof Element ? node : node?.parentElement;
  return element?.closest('[data-page]');
};

export const pageNumberOf = (element: Element) => Number(element.getAttribute('data-page'));

/**
 * The pages that hold the ends of the selection, or the caret. They must stay drawn, or the selection loses its ends.
 */
export function useSelectedPages(list: RefObject<HTMLElement | null>): readonly number[] {
  const [pages, setPages] = useState<readonly number[]>([]);
  useEffect(() => {
    const onChange = () => {
      const selection = getSelection();
      const ends = [pageOf(selection?.anchorNode), pageOf(selection?.focusNode)];
      const next = ends.flatMap((page) => (page && list.current?.contains(page) ? pageNumberOf(page) : []));
      setPages((before) => (structuralEquals(before, next) ? before : next));
    };
    document.addEventListener('selectionchange', onChange);
    return () => document.removeEventListener('selectionchange', onChange);
  }, [list]);
  return pages;
}

function textWithin(page: Element, selected: Range): string {
  const part = document.createRange();
  part.selectNodeContents(page.querySelector('.tamb-pdf-page__text') ?? page);
  if (part.compareBoundaryPoints(Range.START_TO_START, selected) < 0)
    part.setStart(selected.startContainer, selected.startOffset);
  if (part.compareBoundaryPoints(Range.END_TO_END, selected) > 0)
    part.setEnd(selected.endContainer, selected.endOffset);
  const copy = part.cloneContents();
  for (const end of copy.querySelectorAll('br')) end.replaceWith('\n');
  return (copy.textContent ?? '').replaceAll(' \n', '\n');
}

/**
 * Also copies the pages between the first and the last, which aren't drawn. The browser's own copy of two pages is
 * complete.
 */
export function copySelectedPages(event: ClipboardEvent, doc: PdfDocument): void {
  const selection = getSelection();
  if (!selection || selection.rangeCount === 0) return;
  const range = selection.getRangeAt(0);
  const pages = [...event.currentTarget.querySelectorAll('[data-page]')].filter((page) =>
    range.intersectsNode(page),
  );
  const [first, last] = [pages[0], pages.at(-1)];
  if (!first || !last || pages.length < 3) return;
  event.preventDefault();
  // After “Select all”, even the first and the last page may not be drawn.
  const isCut = (page: Element) =>
    (page === first || page === last) && page.querySelector('.tamb-pdf-page__text')?.hasChildNodes() === true;
  const texts = pages.map(async (page) =>
    isCut(page) ? textWithin(page, range) : textOfPage(doc, pageNumberOf(page), '\n'),
  );
  reportOutcome(
    'pdf-copy',
    Promise.all(texts).then((all) => writeClipboard(all.join('\n'))),
  );
}
