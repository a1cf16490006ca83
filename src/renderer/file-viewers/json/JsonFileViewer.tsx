import { useEffect, useMemo, useState } from 'react';
import { FileViewerLoading } from '../../media/files/FileViewerState.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { FileBytes, PreviewUnavailable } from '../FileBytes.tsx';
import { FileFrame } from '../FileFrame.tsx';
import { createFileFind, type FileFind } from '../find/fileFind.ts';
import { text } from '../messages.ts';
import type { ShownFile } from '../shownFile.ts';
import { TextFileBody } from '../text/TextFileViewer.tsx';
import { JsonTreeView } from './JsonTreeView.tsx';
import { openJson } from './openJson.ts';

export function JsonFileViewer({ file }: { file: ShownFile }) {
  const [find] = useState(createFileFind);
  const tooLarge = <PreviewUnavailable file={file} title={text.tooLarge} detail={text.tooLargeDetail} />;
  return (
    <FileFrame file={file} find={find}>
      <FileBytes file={file} loading={text.loadingFile} tooLarge={tooLarge}>
        {(bytes) => <JsonContent file={file} bytes={bytes} find={find} />}
      </FileBytes>
    </FileFrame>
  );
}

function JsonContent({ file, bytes, find }: { file: ShownFile; bytes: Uint8Array; find: FileFind }) {
  const say = useTranslate();
  const job = useMemo(() => openJson(bytes), [bytes]);
  useEffect(() => job.arm(), [job]);
  const opened = useStore(job.state);
  if (opened.kind === 'loading') return <FileViewerLoading label={say(text.loadingFile)} />;
  if (opened.kind === 'ready')
    return <JsonTreeView rows={opened.rows} name={file.name} onChange={(state) => job.ask({ state })} />;
  // Many files of this name aren't plain JSON, but hold comments or a record on each line.
  return <TextFileBody file={file} find={find} />;
}
