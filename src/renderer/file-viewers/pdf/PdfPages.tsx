import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { gestureOf } from '../../platform/app-kit/pan-zoom/wheel.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import type { FileFind } from '../find/fileFind.ts';
import { text } from './messages.ts';
import { wholeTextMark } from '../../platform/behaviours/selectWholeText.ts';
import type { PdfDocument } from './documentStore.ts';
import type { PageSize } from './drawPage.ts';
import { useReadingFocus } from '../../platform/behaviours/useReadingFocus.ts';
import './pdf.css';
import { PdfPage } from './PdfPage.tsx';
import { selectNearestWords } from './selectNearestWords.ts';
import { usePageTexts } from './usePageTexts.ts';
import { copySelectedPages, pageNumberOf, useSelectedPages } from './useSelectedPages.ts';
import type { PdfZoom } from './zoom.ts';

/** Logical pixels in one of the reader's units, so that a page is as large as its paper. */
const PIXELS_PER_UNIT = 96 / 72;
const MARGIN_PX = 64;

interface PdfPagesProps {
  doc: PdfDocument;
  baseSize: PageSize;
  name: string;
  find: FileFind;
  zoom: PdfZoom;
}

/** All pages, one below the other. Only those near the view are drawn. */
export function PdfPages({ doc, baseSize, name, find, zoom }: PdfPagesProps) {
  const say = useTranslate();
  const scroller = useRef<HTMLDivElement>(null);
  const factor = useStore(zoom.factor);
  const scale = (factor ?? 1) * PIXELS_PER_UNIT;
  const isSearched = useStoreSelector(find.state, ({ isOpen, query }) => isOpen && query.trim() !== '');
  const texts = usePageTexts(doc, isSearched);

  const [sizes, setSizes] = useState<ReadonlyMap<number, PageSize>>(new Map());
  const noteSize = useCallback((pageNumber: number, size: PageSize) => {
    const isSame = (known: PageSize | undefined) =>
      known && Math.abs(known.width - size.width) < 0.5 && Math.abs(known.height - size.height) < 0.5;
    setSizes((before) => (isSame(before.get(pageNumber)) ? before : new Map(before).set(pageNumber, size)));
  }, []);

  useLayoutEffect(() => {
    const view = scroller.current;
    if (!view) return undefined;
    // The width includes the scroll bar, which the margin leaves room for. Otherwise, a fitted page could make the bar
    // come and go without end.
    const fit = () =>
      view.offsetWidth > 0 && zoom.fit((view.offsetWidth - MARGIN_PX) / (baseSize.width * PIXELS_PER_UNIT));
    fit();
    const sizes = new ResizeObserver(fit);
    sizes.observe(view);
    return () => sizes.disconnect();
  }, [zoom, baseSize]);

  useReadingFocus(scroller);
  useEffect(() => (scroller.current ? selectNearestWords(scroller.current) : undefined), []);
  const { near, current } = useNearPages(scroller);
  const selected = useSelectedPages(scroller);
  const keepPlace = usePlaceKeeper(scroller, zoom);
  useLayoutEffect(keepPlace, [keepPlace, scale]);
  useZoomWheel(scroller, zoom);

  return (
    <div ref={scroller} className="tamb-pdf" tabIndex={0}>
      <div
        ref={find.attach}
        {...wholeTextMark}
        className="tamb-pdf__pages"
        role="document"
        aria-label={say(text.pdfPages, { name })}
        onCopy={(event) => copySelectedPages(event, doc)}
      >
        {factor !== null &&
          Array.from({ length: doc.numPages }, (_, index) => (
            <PdfPage
              key={index}
              doc={doc}
              pageNumber={index + 1}
              size={sizes.get(index + 1) ?? baseSize}
              scale={scale}
              isDrawn={near.has(index + 1) || selected.includes(index + 1)}
              plainText={texts[index]}
              onSize={noteSize}
            />
          ))}
      </div>
      <div className="tamb-pdf__shown" aria-live="off">
        <span>{say(text.pageOf, { page: current, total: doc.numPages })}</span>
      </div>
    </div>
  );
}

/** The pages within a view's height of the view, and the one in its middle. */
function useNearPages(scroller: { readonly current: HTMLElement | null }) {
  const [near, setNear] = useState<ReadonlySet<number>>(new Set([1, 2]));
  const [current, setCurrent] = useState(1);
  useEffect(() => {
    const root = scroller.current;
    if (!root) return undefined;
    const nearby = new IntersectionObserver(
      (changes) =>
        setNear((before) => {
          const next = new Set(before);
          for (const { target, isIntersecting } of changes)
            if (isIntersecting) next.add(pageNumberOf(target));
            else next.delete(pageNumberOf(target));
          return next;
        }),
      { root, rootMargin: '100% 0%' },
    );
    const middle = new IntersectionObserver(
      (changes) => {
        const shown = changes.find(({ isIntersecting }) => isIntersecting);
        if (shown) setCurrent(pageNumberOf(shown.target));
      },
      { root, rootMargin: '-50% 0%' },
    );
    const watch = () => {
      for (const page of root.querySelectorAll('[data-page]'))
        for (const observer of [nearby, middle]) observer.observe(page);
    };
    watch();
    const pages = new MutationObserver(watch);
    const list = root.querySelector('.tamb-pdf__pages');
    if (list) pages.observe(list, { childList: true });
    return () => {
      for (const observer of [nearby, middle, pages]) observer.disconnect();
    };
  }, [scroller]);
  return { near, current };
}

/** Scrolls back to what lay in the middle of the view before the pages changed size. */
function usePlaceKeeper(scroller: { readonly current: HTMLElement | null }, zoom: PdfZoom): () => void {
  const place = useRef<{ page: Element; down: number; across: number } | null>(null);
  useEffect(() => {
    const root = scroller.current;
    if (!root) return undefined;
    const note = () => {
      const view = root.getBoundingClientRect();
      const middle = { x: view.left + view.width / 2, y: view.top + view.height / 2 };
      const page = document
        .elementsFromPoint(middle.x, middle.y)
        .find((element) => element.hasAttribute('data-page'));
      if (!page) return;
      const box = page.getBoundingClientRect();
      place.current = {
        page,
        down: (middle.y - box.top) / box.height,
        across: (middle.x - box.left) / box.width,
      };
    };
    // The pages still have their old size by then.
    return zoom.factor.subscribe(note);
  }, [scroller, zoom]);
  return useCallback(() => {
    const root = scroller.current;
    if (!root || !place.current) return;
    const { page, down, across } = place.current;
    const view = root.getBoundingClientRect();
    const box = page.getBoundingClientRect();
    root.scrollBy({
      top: box.top + down * box.height - view.top - view.height / 2,
      left: box.left + across * box.width - view.left - view.width / 2,
      behavior: 'instant',
    });
  }, [scroller]);
}

/** A pinch arrives as a wheel with Control. */
function useZoomWheel(scroller: { readonly current: HTMLElement | null }, zoom: PdfZoom): void {
  useEffect(() => {
    const root = scroller.current;
    const onWheel = (event: WheelEvent) => {
      if (!event.ctrlKey && !event.metaKey) return;
      event.preventDefault();
      const gesture = gestureOf(event, false);
      if (gesture.kind === 'zoom') zoom.scale(gesture.factor);
    };
    root?.addEventListener('wheel', onWheel, { passive: false });
    return () => root?.removeEventListener('wheel', onWheel);
  }, [scroller, zoom]);
}
