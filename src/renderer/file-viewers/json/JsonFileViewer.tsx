import { useMemo } from 'react';
import { FileBytes, UnshownFile } from '../FileBytes.tsx';
import { FileFrame } from '../FileFrame.tsx';
import { text } from '../messages.ts';
import type { ShownFile } from '../shownFile.ts';
import { JsonTreeView } from './JsonTreeView.tsx';
import { readJson } from './readJson.ts';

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
  const read = useMemo(() => readJson(bytes), [bytes]);
  if (read.kind === 'ready') return <JsonTreeView value={read.value} name={file.name} />;
  if (read.kind === 'too-large')
    return <UnshownFile file={file} title={text.tooLarge} detail={text.tooLargeDetail} />;
  return <UnshownFile file={file} title={text.jsonFailed} detail={text.notAvailableDetail} />;
}
