import { type ReactNode, useState } from 'react';
import type { MessageId } from '../../foundation/messages/defineMessages.ts';
import { useFileLoad } from '../media/files/fileLoad.ts';
import { FileViewerLoading, FileViewerState } from '../media/files/FileViewerState.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { Button } from '../platform/ui-kit/buttons/Button.tsx';
import { DownloadAction } from './FileFrame.tsx';
import { text } from './messages.ts';
import { useNoteFileLoad } from './noteFileLoad.ts';
import type { ShownFile } from './shownFile.ts';

export interface FileBytesProps {
  file: ShownFile;
  loading: MessageId;
  tooLarge: ReactNode;
  /** `size` is that of the whole file, since some kinds are only read in part. */
  children(bytes: Uint8Array, size: number): ReactNode;
}

/** Reads a file for its viewer, and takes the viewer's place until it is read, or if that fails. */
export function FileBytes(props: FileBytesProps) {
  const [attempt, setAttempt] = useState(0);
  return <LoadedBytes key={attempt} {...props} onRetry={() => setAttempt((count) => count + 1)} />;
}

function LoadedBytes({ file, loading, tooLarge, children, onRetry }: FileBytesProps & { onRetry(): void }) {
  const say = useTranslate();
  const { path, agentId, sizeBytes } = file;
  const load = useFileLoad({ read: 'bytes', path, agentId }, sizeBytes);
  useNoteFileLoad(load);
  if (!load) return <FileViewerLoading label={say(loading)} />;
  if (load.read !== 'bytes' || 'isFailed' in load) return <FileReadFailure onRetry={onRetry} />;
  const { bytes, size } = load;
  switch (bytes.status) {
    case 'missing':
      return <FileViewerState icon="file-text" title={say(text.unavailable)} />;
    case 'too-large':
      return tooLarge;
    case 'ready':
      return children(bytes.bytes, size ?? bytes.bytes.length);
  }
}

export function FileReadFailure({ onRetry }: { onRetry(): void }) {
  const say = useTranslate();
  const retry = (
    <Button size="sm" variant="secondary" onClick={onRetry}>
      {say(text.retry)}
    </Button>
  );
  return <FileViewerState icon="file-text" title={say(text.couldNotRead)} action={retry} />;
}

/** Says why a file isn't shown, and offers to download it nevertheless. */
export function PreviewUnavailable(props: { file: ShownFile; title: MessageId; detail?: MessageId }) {
  const say = useTranslate();
  const { file, title, detail } = props;
  return (
    <FileViewerState
      icon="file-text"
      title={say(title)}
      {...(detail && { detail: say(detail) })}
      action={<DownloadAction file={file} />}
    />
  );
}
