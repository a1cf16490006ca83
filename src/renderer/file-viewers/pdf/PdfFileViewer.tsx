import { useEffect, useMemo, useState } from 'react';
import { hashText } from '../../../foundation/hashText.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { perAccess, useMediaAccess } from '../../media/mediaAccess.ts';
import { FileViewerLoading } from '../../media/files/FileViewerState.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { FileBytes, PreviewUnavailable } from '../FileBytes.tsx';
import { FileFrame } from '../FileFrame.tsx';
import { createFileFind, type FileFind } from '../find/fileFind.ts';
import { keepFocusInContent } from '../keepFocusInContent.ts';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import type { ShownFile } from '../shownFile.ts';
import { createPdfDocumentStore, createReadyPdfCache, type PdfFailure } from './documentStore.ts';
import './pdf.css';
import { PdfPages } from './PdfPages.tsx';
import { openPdf } from './reader.ts';
import { createPdfZoom, type PdfZoom } from './zoom.ts';

const readyPdfsOf = perAccess(createReadyPdfCache);

/** How much of a PDF's end is compared. The end lists where all parts of the file lie. */
const COMPARED_BYTES = 64 * 1024;

/** Identifies this document, and not one that replaces it at the same path. */
function pdfKeyOf({ agentId, path }: ShownFile, bytes: Uint8Array): string {
  const end = new TextDecoder('latin1').decode(bytes.subarray(-COMPARED_BYTES));
  return JSON.stringify([agentId, path, bytes.length, hashText(end)]);
}

export function PdfFileViewer({ file }: { file: ShownFile }) {
  const [find] = useState(createFileFind);
  const [zoom] = useState(createPdfZoom);
  const tooLarge = (
    <PreviewUnavailable file={file} title={text.pdfTooLarge} detail={text.pdfTooLargeDetail} />
  );
  return (
    <FileFrame file={file} find={find} tools={<ZoomTools zoom={zoom} />}>
      <FileBytes file={file} loading={text.loadingPdf} tooLarge={tooLarge}>
        {(bytes) => <OpenedPdf file={file} bytes={bytes} find={find} zoom={zoom} />}
      </FileBytes>
    </FileFrame>
  );
}

function ZoomTools({ zoom }: { zoom: PdfZoom }) {
  const say = useTranslate();
  const factor = useStore(zoom.factor);
  if (factor === null) return null;
  return (
    <>
      <IconButton
        data-step
        variant="ghost"
        icon="minus"
        aria-label={say(text.smaller)}
        {...keepFocusInContent}
        onClick={() => zoom.step(-1)}
      />
      <span className="tamb-pdf-zoom" role="status">
        {say(text.zoom, { percent: Math.round(factor * 100) })}
      </span>
      <IconButton
        data-step
        variant="ghost"
        icon="plus"
        aria-label={say(text.larger)}
        {...keepFocusInContent}
        onClick={() => zoom.step(1)}
      />
    </>
  );
}

const reasons: Readonly<Record<PdfFailure, MessageId>> = {
  damaged: sharedText.notAvailableDetail,
  password: text.pdfLocked,
  'dynamic-form': text.pdfDynamicForm,
};

function OpenedPdf(props: { file: ShownFile; bytes: Uint8Array; find: FileFind; zoom: PdfZoom }) {
  const { file, bytes, find, zoom } = props;
  const say = useTranslate();
  const access = useMediaAccess();
  const key = useMemo(() => pdfKeyOf(file, bytes), [file, bytes]);
  const store = useMemo(
    () => createPdfDocumentStore(key, { cache: readyPdfsOf(access), open: () => openPdf(bytes) }),
    [access, key, bytes],
  );
  useEffect(() => store.arm(), [store]);
  const opened = useStore(store.snapshots);
  if (opened.kind === 'loading') return <FileViewerLoading label={say(text.loadingPdf)} />;
  if (opened.kind === 'error')
    return <PreviewUnavailable file={file} title={text.pdfFailed} detail={reasons[opened.why]} />;
  const { doc, baseSize } = opened;
  return <PdfPages doc={doc} baseSize={baseSize} name={file.name} find={find} zoom={zoom} />;
}
