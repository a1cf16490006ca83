import type { PdfDocument } from './documentStore.ts';
import { freeCanvas, type PageSize, type PageTarget } from './drawPage.ts';

export interface PageRaster {
  target: PageTarget;
  canvas: HTMLCanvasElement;
  /** The size of the page, in the reader's units. */
  size: PageSize;
}

/** Some ten pages at the size of their paper. */
const MOST_KEPT_PIXELS = 2 ** 25;

/** Drawings of pages that have left the view. Taking one removes it here, since a canvas can be in only one place. */
export function createPageRasters(mostPixels = MOST_KEPT_PIXELS) {
  const kept = new Map<number, PageRaster>();
  const pixelsOf = ({ canvas }: PageRaster) => canvas.width * canvas.height;
  let total = 0;
  const take = (pageNumber: number): PageRaster | null => {
    const raster = kept.get(pageNumber) ?? null;
    if (raster) total -= pixelsOf(raster);
    kept.delete(pageNumber);
    return raster;
  };
  const drop = (pageNumber: number) => {
    const raster = take(pageNumber);
    if (raster) freeCanvas(raster.canvas);
  };
  return {
    take,
    keep(pageNumber: number, raster: PageRaster): void {
      drop(pageNumber);
      kept.set(pageNumber, raster);
      total += pixelsOf(raster);
      for (const oldest of kept.keys()) {
        if (total <= mostPixels) break;
        drop(oldest);
      }
    },
  };
}

const byDocument = new WeakMap<PdfDocument, ReturnType<typeof createPageRasters>>();

export function pageRastersOf(doc: PdfDocument) {
  const rasters = byDocument.get(doc) ?? createPageRasters();
  byDocument.set(doc, rasters);
  return rasters;
}
