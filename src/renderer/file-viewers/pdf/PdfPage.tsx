import { TextLayer } from 'pdfjs-dist';
import { memo, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { usePixelRatio } from '../../platform/behaviours/pixelRatio.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { PdfDocument } from './documentStore.ts';
import { freeCanvas, type PageSize, renderPdfPageCanvas } from './drawPage.ts';
import { type PageRaster, pageRastersOf } from './pageRasters.ts';
import { PdfLinks } from './PdfLinks.tsx';

interface PdfPageProps {
  doc: PdfDocument;
  pageNumber: number;
  /** In the reader's units. */
  size: PageSize;
  scale: number;
  /** Whether it lies near the view. */
  isDrawn: boolean;
  /** What a search finds on a page that isn't drawn. */
  plainText: string | undefined;
  onSize(pageNumber: number, size: PageSize): void;
}

export const PdfPage = memo(function PdfPage(props: PdfPageProps) {
  const { pageNumber, size, scale, isDrawn, plainText } = props;
  const say = useTranslate();
  const [hasText, setHasText] = useState(false);
  if (hasText && !isDrawn) setHasText(false);
  const style = {
    width: Math.floor(size.width * scale),
    height: Math.floor(size.height * scale),
    '--total-scale-factor': scale,
  };
  return (
    <section
      className="tamb-pdf-page"
      data-page={pageNumber}
      aria-label={say(text.page, { page: pageNumber })}
      style={style}
    >
      {isDrawn && <PdfPageImage {...props} />}
      {isDrawn && <PageText {...props} onReady={() => setHasText(true)} />}
      {isDrawn && <PdfLinks doc={props.doc} pageNumber={pageNumber} />}
      {plainText && !hasText && <span className="tamb-pdf-page__plain">{plainText}</span>}
    </section>
  );
});

/**
 * The last drawing stays, stretched, until one at the new size is there. A page that comes back into view starts with
 * its old drawing.
 */
function PdfPageImage({ doc, pageNumber, scale, onSize }: PdfPageProps) {
  const say = useTranslate();
  const host = useRef<HTMLDivElement>(null);
  const pixelRatio = usePixelRatio();
  const [hasFailed, setHasFailed] = useState(false);
  const shown = useRef<PageRaster>(null);
  useLayoutEffect(() => {
    const rasters = pageRastersOf(doc);
    shown.current = rasters.take(pageNumber);
    if (shown.current) host.current?.replaceChildren(shown.current.canvas);
    return () => {
      if (shown.current) rasters.keep(pageNumber, shown.current);
      shown.current = null;
    };
  }, [doc, pageNumber]);
  useEffect(() => {
    const known = shown.current;
    if (known?.target.scale === scale && known.target.pixelRatio === pixelRatio) {
      onSize(pageNumber, known.size);
      return undefined;
    }
    let size: PageSize = { width: 0, height: 0 };
    return renderPdfPageCanvas(doc, {
      pageNumber,
      target: { scale, pixelRatio },
      onPageSize({ width, height }) {
        size = { width: width / scale, height: height / scale };
        onSize(pageNumber, size);
      },
      setRaster(raster) {
        if (shown.current) freeCanvas(shown.current.canvas);
        shown.current = { ...raster, size };
        host.current?.replaceChildren(raster.canvas);
        setHasFailed(false);
      },
      onFailed: () => setHasFailed(true),
    });
  }, [doc, pageNumber, scale, pixelRatio, onSize]);
  return (
    <>
      <div ref={host} className="tamb-pdf-page__raster" aria-hidden />
      {hasFailed && <p className="tamb-pdf-page__failed">{say(text.pageFailed)}</p>}
    </>
  );
}

/** Lies over the drawing, so that its text can be selected, read aloud and found. */
function PageText({ doc, pageNumber, onReady }: PdfPageProps & { onReady(): void }) {
  const container = useRef<HTMLDivElement>(null);
  const tellReady = useEffectEvent(onReady);
  useEffect(() => {
    let layer: TextLayer | null = null;
    let isGone = false;
    void (async () => {
      const page = await doc.getPage(pageNumber);
      if (isGone || !container.current) return;
      container.current.replaceChildren();
      // Laid out at scale 1, and scaled by the style sheet.
      layer = new TextLayer({
        textContentSource: page.streamTextContent(),
        container: container.current,
        viewport: page.getViewport({ scale: 1 }),
      });
      await layer.render();
      // Searches and copies need a space between the last word of a line and the first of the next.
      for (const end of container.current.querySelectorAll('br')) end.before(' ');
      if (!isGone) tellReady();
    })().catch(() => {
      // Without its text, the page can still be read.
    });
    return () => {
      isGone = true;
      layer?.cancel();
    };
  }, [doc, pageNumber]);
  return <div ref={container} className="tamb-pdf-page__text" dir="ltr" />;
}
