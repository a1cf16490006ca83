import type { PDFPageProxy } from 'pdfjs-dist';
import { captureError } from '../../platform/errorReports.ts';
import type { PdfDocument } from './documentStore.ts';

/** The size and resolution at which a page is drawn. */
export interface PageTarget {
  /** Logical pixels for each of the reader's units. */
  scale: number;
  pixelRatio: number;
}

export interface PageSize {
  width: number;
  height: number;
}

/** Larger pages are drawn more coarsely. */
const MOST_CANVAS_PIXELS = 2 ** 25;

function pageGeometryOf(page: Pick<PDFPageProxy, 'getViewport'>, { scale, pixelRatio }: PageTarget) {
  const { width, height } = page.getViewport({ scale });
  const density = Math.min(pixelRatio, Math.sqrt(MOST_CANVAS_PIXELS / (width * height)));
  const viewport = page.getViewport({ scale: scale * density });
  return {
    viewport,
    canvasWidth: Math.max(1, Math.floor(viewport.width)),
    canvasHeight: Math.max(1, Math.floor(viewport.height)),
    pageSize: { width, height },
  };
}

export function freeCanvas(canvas: HTMLCanvasElement): void {
  canvas.width = canvas.height = 0;
}

interface DrawOptions {
  pageNumber: number;
  target: PageTarget;
  onPageSize(size: PageSize): void;
  /** Takes the canvas over, and frees it in the end. */
  setRaster(raster: { target: PageTarget; canvas: HTMLCanvasElement }): void;
  onFailed(): void;
}

/** Draws one page. The returned function cancels that. */
export function renderPdfPageCanvas(doc: PdfDocument, options: DrawOptions): () => void {
  const { pageNumber, target, onPageSize, setRaster, onFailed } = options;
  const canvas = document.createElement('canvas');
  let isCancelled = false;
  let isHandedOver = false;
  let cancelRender: (() => void) | null = null;

  async function draw() {
    const page = await doc.getPage(pageNumber);
    if (isCancelled) return;
    const { viewport, canvasWidth, canvasHeight, pageSize } = pageGeometryOf(page, target);
    onPageSize(pageSize);
    canvas.width = canvasWidth;
    canvas.height = canvasHeight;
    const task = page.render({ canvas, viewport });
    cancelRender = () => task.cancel();
    await task.promise;
    cancelRender = null;
    if (isCancelled) return;
    isHandedOver = true;
    setRaster({ target, canvas });
  }

  draw()
    .catch((error: unknown) => {
      if (isCancelled) return;
      captureError(error, { area: 'pdf-viewer', level: 'warning' });
      onFailed();
    })
    .finally(() => {
      if (!isHandedOver) freeCanvas(canvas);
    });
  return () => {
    isCancelled = true;
    cancelRender?.();
  };
}
