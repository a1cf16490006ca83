import { useEffect, useMemo } from 'react';
import { FileViewerLoading } from '../../media/files/FileViewerState.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { FileBytes, UnshownFile } from '../FileBytes.tsx';
import { FileFrame } from '../FileFrame.tsx';
import { text } from '../messages.ts';
import type { ShownFile } from '../shownFile.ts';
import { JsonTreeView } from './JsonTreeView.tsx';
import { openJson } from './openJson.ts';

export function JsonFileViewer({ file }: { file: ShownFile }) {
  const tooLarge = <UnshownFile file={file} title={text.tooLarge} detail={text.tooLargeDetail} />;
  return (
    <FileFrame file={file}>
      <FileBytes file={file} loading={text.loadingFile} tooLarge={tooLarge}>
        {(bytes) => <JsonContent file={file} bytes={bytes} />}
      </FileBytes>
    </FileFrame>
  );
}

function JsonContent({ file, bytes }: { file: ShownFile; bytes: Uint8Array }) {
  const say = useTranslate();
  const job = useMemo(() => openJson(bytes), [bytes]);
  useEffect(() => job.arm(), [job]);
  const opened = useStore(job.state);
  if (opened.kind === 'loading') return <FileViewerLoading label={say(text.loadingFile)} />;
  if (opened.kind === 'ready')
    return <JsonTreeView rows={opened.rows} name={file.name} onChange={(state) => job.ask({ state })} />;
  return <UnshownFile file={file} title={text.jsonFailed} detail={text.notAvailableDetail} />;
}
