import type { PageViewport } from 'pdfjs-dist';
import { clamp } from '../../../foundation/clamp.ts';
import type { PdfDocument } from './documentStore.ts';

/** A place in the document. `down` is a share of the page's height. */
export interface PdfPlace {
  pageNumber: number;
  down: number;
}

export interface PdfLink {
  /** Shares of the page. */
  box: { left: number; top: number; width: number; height: number };
  /** The words that it covers. */
  label: string;
  target: { url: string } | PdfPlace;
}

/** The fields of the reader's link annotations that are used here. */
interface LinkNote {
  subtype: string;
  rect: readonly number[];
  overlaidText?: string;
  url?: string;
  /** Either a name, or a list of a page, a way to show it, and that way's numbers. */
  dest?: string | readonly unknown[] | null;
}

type PageReference = Parameters<PdfDocument['getPageIndex']>[0];

/** Where each way to show a page has the height among its numbers. The height counts from the foot of the page. */
const heightAt: Readonly<Record<string, number>> = { XYZ: 1, FitH: 0, FitBH: 0, FitR: 3 };

async function placeOf(doc: PdfDocument, dest: LinkNote['dest']): Promise<PdfPlace | null> {
  const written = typeof dest === 'string' ? await doc.getDestination(dest) : dest;
  if (!Array.isArray(written)) return null;
  const [page, way, ...numbers]: readonly unknown[] = written;
  const index = typeof page === 'number' ? page : await doc.getPageIndex(page as PageReference);
  const viewport = (await doc.getPage(index + 1)).getViewport({ scale: 1 });
  const height = numbers[heightAt[(way as { name?: string } | undefined)?.name ?? ''] ?? -1];
  const top = typeof height === 'number' ? viewport.convertToViewportPoint(0, height)[1] : 0;
  return { pageNumber: index + 1, down: clamp(Number(top) / viewport.height, 0, 1) };
}

function boxOf([left = 0, bottom = 0, right = 0, top = 0]: readonly number[], viewport: PageViewport) {
  const [x1 = 0, y1 = 0] = viewport.convertToViewportPoint(left, bottom);
  const [x2 = 0, y2 = 0] = viewport.convertToViewportPoint(right, top);
  return {
    left: Math.min(x1, x2) / viewport.width,
    top: Math.min(y1, y2) / viewport.height,
    width: Math.abs(x1 - x2) / viewport.width,
    height: Math.abs(y1 - y2) / viewport.height,
  };
}

/** The links of a page that lead somewhere. */
export async function linksOfPage(doc: PdfDocument, pageNumber: number): Promise<readonly PdfLink[]> {
  const page = await doc.getPage(pageNumber);
  const viewport = page.getViewport({ scale: 1 });
  const notes: readonly LinkNote[] = await page.getAnnotations();
  const links = notes.map(async ({ subtype, rect, overlaidText, url, dest }) => {
    if (subtype !== 'Link') return [];
    // A link that leads nowhere doesn't affect the others.
    const target = url ? { url } : await placeOf(doc, dest).catch(() => null);
    return target ? [{ box: boxOf(rect, viewport), label: overlaidText?.trim() ?? '', target }] : [];
  });
  return (await Promise.all(links)).flat();
}
