import { useEffect, useMemo, useState } from 'react';
import { FileViewerLoading } from '../../media/files/FileViewerState.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { FileBytes, PreviewUnavailable } from '../FileBytes.tsx';
import { FileFrame } from '../FileFrame.tsx';
import { createFileFind, type FileFind } from '../find/fileFind.ts';
import { text } from '../messages.ts';
import { text as docxText } from './messages.ts';
import { ReadingArea } from '../ReadingArea.tsx';
import type { ShownFile } from '../shownFile.ts';
import { convertDocx } from './convertDocx.ts';
import { DocxContent } from './DocxContent.tsx';

const TooLarge = ({ file }: { file: ShownFile }) => (
  <PreviewUnavailable
    file={file}
    title={docxText.documentTooLarge}
    detail={docxText.documentTooLargeDetail}
  />
);

export function DocxFileViewer({ file }: { file: ShownFile }) {
  const [find] = useState(createFileFind);
  return (
    <FileFrame file={file} find={find}>
      <FileBytes file={file} loading={docxText.loadingDocument} tooLarge={<TooLarge file={file} />}>
        {(bytes) => <ConvertedDocument file={file} bytes={bytes} find={find} />}
      </FileBytes>
    </FileFrame>
  );
}

function ConvertedDocument({ file, bytes, find }: { file: ShownFile; bytes: Uint8Array; find: FileFind }) {
  const say = useTranslate();
  const conversion = useMemo(() => convertDocx({ bytes }), [bytes]);
  useEffect(() => conversion.arm(), [conversion]);
  const converted = useStore(conversion.state);
  switch (converted.kind) {
    case 'loading':
      return <FileViewerLoading label={say(docxText.loadingDocument)} />;
    case 'too-large':
      return <TooLarge file={file} />;
    case 'failed':
      return (
        <PreviewUnavailable
          file={file}
          title={text.notAvailable}
          detail={docxText.documentNotAvailableDetail}
        />
      );
    case 'ready':
      return (
        <ReadingArea>
          <div ref={find.attach} className="tamb-file-stage-page">
            <DocxContent html={converted.html} />
          </div>
        </ReadingArea>
      );
  }
}
