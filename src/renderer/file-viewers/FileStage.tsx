import { type ComponentType, useEffect } from 'react';
import { type FileKind, kindOfNamedFile, mediaTypeOf } from '../../foundation/model/files/fileKinds.ts';
import type { FileTarget } from '../client/shellActions.ts';
import { useClient } from '../client/useClient.tsx';
import { Lightbox } from '../media/lightbox/Lightbox.tsx';
import { lazyComponent } from '../platform/lazyModule.tsx';
import { PreviewUnavailable } from './FileBytes.tsx';
import { FileFrame } from './FileFrame.tsx';
import { text } from './messages.ts';
import { nameOf, type ShownFile } from './shownFile.ts';

type Viewer = ComponentType<{ file: ShownFile }>;

const PdfFileViewer = lazyComponent(() => import('./pdf/PdfFileViewer.tsx'), 'file-pdf').component(
  (module) => module.PdfFileViewer,
);
const SheetFileViewer = lazyComponent(
  () => import('./spreadsheet/SheetFileViewer.tsx'),
  'file-sheet',
).component((module) => module.SheetFileViewer);
const JsonFileViewer = lazyComponent(() => import('./json/JsonFileViewer.tsx'), 'file-json').component(
  (module) => module.JsonFileViewer,
);
const DocxFileViewer = lazyComponent(() => import('./docx/DocxFileViewer.tsx'), 'file-docx').component(
  (module) => module.DocxFileViewer,
);
const TextFileViewer = lazyComponent(() => import('./text/TextFileViewer.tsx'), 'file-text').component(
  (module) => module.TextFileViewer,
);

const HtmlFileViewer = lazyComponent(() => import('./html/HtmlFileViewer.tsx'), 'file-html').component(
  (module) => module.HtmlFileViewer,
);

const ImageMarkupViewer = lazyComponent(
  () => import('./image-markup/ImageMarkupViewer.tsx'),
  'file-image',
).component((module) => module.ImageMarkupViewer);

const MediaViewer: Viewer = ({ file: { path, name, onClose } }) => (
  <Lightbox isOpen autoPlay sources={[path]} captions={[name]} downloadNames={[name]} onClose={onClose} />
);

const NoViewer: Viewer = ({ file }) => (
  <FileFrame file={file}>
    <PreviewUnavailable file={file} title={text.notAvailable} detail={text.notAvailableDetail} />
  </FileFrame>
);

const viewers: Readonly<Record<FileKind, Viewer>> = {
  pdf: PdfFileViewer,
  table: SheetFileViewer,
  json: JsonFileViewer,
  document: DocxFileViewer,
  markdown: TextFileViewer,
  text: TextFileViewer,
  unknown: TextFileViewer,
  image: MediaViewer,
  video: MediaViewer,
  audio: MediaViewer,
  archive: NoViewer,
};

const isPage = (name: string, path: string) => (mediaTypeOf(name) ?? mediaTypeOf(path)) === 'text/html';

/** Presentations count as documents, but no word processor opens them. */
const isPresentation = (name: string, path: string) =>
  /powerpoint|presentation/.test(mediaTypeOf(name) ?? mediaTypeOf(path) ?? '');

/** A file, in the viewer of its kind. */
export function FileStage({ target, onClose }: { target: FileTarget; onClose(): void }) {
  const { pageStage } = useClient();
  const name = nameOf(target);
  const kind = kindOfNamedFile(name, target.path);
  const viewer = isPresentation(name, target.path) ? NoViewer : viewers[kind];
  const ownViewer = isPage(name, target.path) ? HtmlFileViewer : viewer;
  const Viewer = kind === 'image' && target.isToMark ? ImageMarkupViewer : ownViewer;
  const { path } = target;
  const isMedia = viewer === MediaViewer;
  useEffect(
    () => (isMedia ? pageStage.publishShownMedia({ path, name }) : undefined),
    [pageStage, isMedia, path, name],
  );
  return <Viewer file={{ ...target, name, kind, onClose }} />;
}
