import { getDocument, GlobalWorkerOptions, PDFWorker } from 'pdfjs-dist';
import rendererUrl from 'pdfjs-dist/build/pdf.renderer.min.mjs?url';
import workerUrl from 'pdfjs-dist/build/pdf.worker.min.mjs?url';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { OpenedPdf } from './documentStore.ts';

// One worker reads a document, another draws its pages.
GlobalWorkerOptions.workerSrc = workerUrl;
GlobalWorkerOptions.rendererSrc = rendererUrl;

const besidePage = (folder: string) => new URL(`/pdf-reader/${folder}/`, location.href).href;

/** A reader that is busy with a damaged document doesn't hear the request to end. */
const closing = createDelayPolicy({ name: 'pdf-close', delayMs: 3000 });

/** Larger pictures aren't drawn: a small file can claim one of any size. */
const MOST_PICTURE_PIXELS = 2 ** 27;

export function openPdf(bytes: Uint8Array): OpenedPdf {
  const worker = new PDFWorker();
  const task = getDocument({
    worker,
    // The reader takes over what it gets, and others may hold these bytes.
    data: bytes.slice(),
    cMapUrl: besidePage('cmaps'),
    standardFontDataUrl: besidePage('standard_fonts'),
    wasmUrl: besidePage('wasm'),
    iccUrl: besidePage('iccs'),
    maxImageSize: MOST_PICTURE_PIXELS,
    // Otherwise the reader doesn't tell which documents are nothing but a dynamic form.
    enableXfa: true,
    verbosity: 0,
  });
  return {
    doc: task.promise,
    close() {
      const end = () => worker.destroy();
      const timer = closing.arm(end);
      // A task that fails here has ended too.
      void task
        .destroy()
        .catch(() => {})
        .finally(() => {
          timer.dispose();
          end();
        });
    },
  };
}
