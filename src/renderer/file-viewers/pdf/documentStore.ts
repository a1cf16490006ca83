import type { PDFDocumentProxy } from 'pdfjs-dist';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';

export type PdfDocument = Pick<
  PDFDocumentProxy,
  'getPage' | 'getPageIndex' | 'getDestination' | 'numPages' | 'isPureXfa'
>;

export interface OpenedPdf {
  doc: Promise<PdfDocument>;
  /** Ends its reader, even one that never answers. */
  close(): void;
}

interface ReadyPdf {
  kind: 'ready';
  doc: PdfDocument;
  /** The size of page 1, in the reader's units. */
  baseSize: { width: number; height: number };
  close(): void;
}
/** `dynamic-form`: only some PDF readers can make its pages. In others, it only asks the user to wait. */
export type PdfFailure = 'damaged' | 'password' | 'dynamic-form';
export type PdfState = { kind: 'loading' } | { kind: 'error'; why: PdfFailure } | ReadyPdf;

export interface PdfDocumentStore {
  snapshots: CellView<PdfState>;
  /** Holds the document open until the returned function is called. */
  arm(): () => void;
}

/** A damaged document can keep its reader busy for good. */
const opening = createDelayPolicy({ name: 'pdf-open', delayMs: 40_000 });
/** Time to change one's mind about closing a file. */
const keeping = createDelayPolicy({ name: 'pdf-keep', delayMs: 15_000 });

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
      kept?.ready.close();
      kept?.drop();
      const timer = keeping.arm(() => {
        kept = null;
        ready.close();
      });
      kept = { key, ready, drop: () => timer.dispose() };
    },
  };
}

export interface PdfDocumentDeps {
  cache: ReturnType<typeof createReadyPdfCache>;
  open(): OpenedPdf;
}

/** Opens the document once for all that hold it. */
export function createPdfDocumentStore(key: string, { cache, open }: PdfDocumentDeps): PdfDocumentStore {
  const state = createCell<PdfState>({ kind: 'loading' }, { name: 'pdf-document' });
  let holds = 0;
  let giveUp: (() => void) | null = null;

  async function load() {
    const { doc: opened, close } = open();
    let isGivenUp = false;
    const stop = () => {
      if (isGivenUp) return;
      isGivenUp = true;
      timer.dispose();
      close();
    };
    const fail = (why: PdfFailure) => {
      if (isGivenUp) return;
      stop();
      state.set({ kind: 'error', why });
    };
    const timer = opening.arm(() => fail('damaged'));
    giveUp = stop;
    try {
      const doc = await opened;
      if (doc.isPureXfa) return fail('dynamic-form');
      const { width, height } = (await doc.getPage(1)).getViewport({ scale: 1 });
      if (isGivenUp) return;
      timer.dispose();
      giveUp = null;
      state.set({ kind: 'ready', doc, baseSize: { width, height }, close });
    } catch (error) {
      fail(error instanceof Error && error.name === 'PasswordException' ? 'password' : 'damaged');
    }
  }

  function release() {
    if (--holds > 0) return;
    giveUp?.();
    giveUp = null;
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
        if (!ready) void load();
      }
      let isHeld = true;
      return () => {
        if (isHeld) release();
        isHeld = false;
      };
    },
  };
}
