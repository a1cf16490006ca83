import { getDocument, GlobalWorkerOptions, type PDFDocumentProxy } from 'pdfjs-dist';
import rendererUrl from 'pdfjs-dist/build/pdf.renderer.min.mjs?url';
import workerUrl from 'pdfjs-dist/build/pdf.worker.min.mjs?url';

// One worker reads a document, another draws its pages.
GlobalWorkerOptions.workerSrc = workerUrl;
GlobalWorkerOptions.rendererSrc = rendererUrl;

const besidePage = (folder: string) => new URL(`/pdf-reader/${folder}/`, location.href).href;

/** Beyond this a picture isn't drawn: a small file can claim one of any size. */
const MOST_PICTURE_PIXELS = 2 ** 27;

export function openPdf(bytes: Uint8Array): Promise<PDFDocumentProxy> {
  return getDocument({
    // The reader takes over what it gets, and others may hold these bytes.
    data: bytes.slice(),
    cMapUrl: besidePage('cmaps'),
    standardFontDataUrl: besidePage('standard_fonts'),
    wasmUrl: besidePage('wasm'),
    iccUrl: besidePage('iccs'),
    maxImageSize: MOST_PICTURE_PIXELS,
    verbosity: 0,
  }).promise;
}
