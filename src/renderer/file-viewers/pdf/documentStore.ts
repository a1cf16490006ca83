import type { PDFDocumentProxy } from 'pdfjs-dist';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';

export type PdfDocument = Pick<PDFDocumentProxy, 'getPage' | 'numPages' | 'loadingTask'>;

interface ReadyPdf {
  kind: 'ready';
  doc: PdfDocument;
  /** Of page 1, in the reader's units. */
  baseSize: { width: number; height: number };
}
export type PdfState = { kind: 'loading' } | { kind: 'error' } | ReadyPdf;

export interface PdfDocumentStore {
  snapshots: CellView<PdfState>;
  /** Holds the document open until the answer is called. */
  arm(): () => void;
}

/** A damaged document can keep its reader busy for good. */
const opening = createDelayPolicy({ name: 'pdf-open', delayMs: 40_000 });
/** Time to change one's mind about closing a file. */
const keeping = createDelayPolicy({ name: 'pdf-keep', delayMs: 15_000 });

const destroy = (doc: PdfDocument) => void doc.loadingTask.destroy();

/** Keeps the document that was closed last, for a while. */
export function createReadyPdfCache() {
  let kept: { key: string; ready: ReadyPdf; drop(): void } | null = null;
  return {
    take(key: string): ReadyPdf | null {
      if (kept?.key !== key) return null;
      const { ready, drop } = kept;
      kept = null;
      drop();
      return ready;
    },
    keep(key: string, ready: ReadyPdf) {
      if (kept) {
        destroy(kept.ready.doc);
        kept.drop();
      }
      const timer = keeping.arm(() => {
        kept = null;
        destroy(ready.doc);
      });
      kept = { key, ready, drop: () => timer.dispose() };
    },
  };
}

export interface PdfDocumentDeps {
  cache: ReturnType<typeof createReadyPdfCache>;
  open(): Promise<PdfDocument>;
}

/** Opens the document once for all that hold it. */
export function createPdfDocumentStore(key: string, { cache, open }: PdfDocumentDeps): PdfDocumentStore {
  const state = createCell<PdfState>({ kind: 'loading' }, { name: 'pdf-document' });
  let holds = 0;
  let generation = 0;

  async function load(mine: number) {
    const isStale = () => generation !== mine || holds === 0;
    let doc: PdfDocument | undefined;
    const timer = opening.arm(() => {
      if (isStale()) return;
      generation++;
      state.set({ kind: 'error' });
      if (doc) destroy(doc);
    });
    try {
      doc = await open();
      if (isStale()) return destroy(doc);
      const { width, height } = (await doc.getPage(1)).getViewport({ scale: 1 });
      if (isStale()) return destroy(doc);
      state.set({ kind: 'ready', doc, baseSize: { width, height } });
    } catch {
      if (doc) destroy(doc);
      if (!isStale()) state.set({ kind: 'error' });
    } finally {
      timer.dispose();
    }
  }

  function release() {
    if (--holds > 0) return;
    generation++;
    const last = state.get();
    state.set({ kind: 'loading' });
    if (last.kind === 'ready') cache.keep(key, last);
  }

  return {
    snapshots: state,
    arm() {
      if (holds++ === 0) {
        const ready = cache.take(key);
        state.set(ready ?? { kind: 'loading' });
        generation++;
        if (!ready) void load(generation);
      }
      let isHeld = true;
      return () => {
        if (isHeld) release();
        isHeld = false;
      };
    },
  };
}
