import { useMemo, useState } from 'react';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { textPreviewOf } from '../../../foundation/model/files/textPreview.ts';
import { useFileLoad } from '../../media/files/fileLoad.ts';
import { FileViewerLoading, FileViewerState } from '../../media/files/FileViewerState.tsx';
import { KitErrorBoundary } from '../../platform/app-kit/failure/KitErrorBoundary.tsx';
import { lazyComponent } from '../../platform/lazyModule.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { FileNote } from '../FileNote.tsx';
import { FileBytes, FileReadFailure, PreviewUnavailable } from '../FileBytes.tsx';
import { FileFrame } from '../FileFrame.tsx';
import { createFileFind, type FileFind } from '../find/fileFind.ts';
import { MarkdownFileView } from '../markdown/MarkdownFileView.tsx';
import { text } from '../messages.ts';
import { useNoteFileLoad } from '../noteFileLoad.ts';
import { ReadingArea } from '../ReadingArea.tsx';
import { type ShownFile, nameWithExtensionOf } from '../shownFile.ts';
import { TextBlocksBody } from './TextBlocksBody.tsx';
import { buildTextBlocks } from './textBlocks.ts';

const DeferredCodeBody = lazyComponent(() => import('./CodeBody.tsx'), 'file-code').component(
  (module) => module.CodeBody,
  Nothing,
);

function Nothing() {
  return null;
}

/** Longer code is plain text: there is a limit to what the highlighter should hold. */
const MOST_CODE_CHARACTERS = 600_000;

/** Shows texts, code and markdown, and files whose name says nothing. */
export function TextFileViewer({ file }: { file: ShownFile }) {
  const [find] = useState(createFileFind);
  return (
    <FileFrame file={file} find={find}>
      <TextFileBody file={file} find={find} />
    </FileFrame>
  );
}

interface BodyProps {
  file: ShownFile;
  find: FileFind;
  /** Stands above the text. */
  note?: MessageId | undefined;
}

export function TextFileBody(props: BodyProps) {
  const { file } = props;
  const start = <StartOfText {...props} />;
  if (file.kind === 'unknown') return start;
  return (
    <FileBytes file={file} loading={text.loadingFile} tooLarge={start}>
      {(bytes, size) => <DecodedText {...props} bytes={bytes} size={size} />}
    </FileBytes>
  );
}

/** However large the file is, the host gives its start. */
function StartOfText(props: BodyProps) {
  const [attempt, setAttempt] = useState(0);
  return <LoadedStart key={attempt} {...props} onRetry={() => setAttempt((count) => count + 1)} />;
}

function LoadedStart({ onRetry, ...props }: BodyProps & { onRetry(): void }) {
  const say = useTranslate();
  const { file } = props;
  const { path, agentId } = file;
  const load = useFileLoad({ read: 'text', path, agentId });
  useNoteFileLoad(load);
  if (!load) return <FileViewerLoading label={say(text.loadingFile)} />;
  if (load.read !== 'text' || 'isFailed' in load) return <FileReadFailure onRetry={onRetry} />;
  const { text: read } = load;
  if (read.status === 'missing') return <FileViewerState icon="file-text" title={say(text.unavailable)} />;
  if (read.status === 'binary') return <NotText file={file} />;
  return <FileStageTextPage {...props} content={read.text} isTruncated={read.truncated} />;
}

const NotText = ({ file }: { file: ShownFile }) => (
  <PreviewUnavailable file={file} title={text.notAvailable} detail={text.notAvailableDetail} />
);

function DecodedText({ bytes, size, ...props }: BodyProps & { bytes: Uint8Array; size: number }) {
  const read = useMemo(() => textPreviewOf(bytes, size), [bytes, size]);
  if (read.kind === 'binary') return <NotText file={props.file} />;
  return <FileStageTextPage {...props} content={read.text} isTruncated={read.truncated} />;
}

function FileStageTextPage(props: BodyProps & { content: string; isTruncated: boolean }) {
  const { file, find, note, content, isTruncated } = props;
  const say = useTranslate();
  const notes = [note, isTruncated && text.startOnly].filter((one) => one !== undefined && one !== false);
  const isMarkdown = file.kind === 'markdown';
  return (
    <ReadingArea>
      <div
        ref={find.attach}
        className={isMarkdown ? 'tamb-file-stage-page' : undefined}
        dir={isMarkdown ? 'auto' : undefined}
      >
        {notes.map((one) => (
          <FileNote key={one} note={one} />
        ))}
        {isMarkdown ? (
          <MarkdownFileView text={content} pending={<FileViewerLoading label={say(text.loadingFile)} />} />
        ) : (
          <PlainOrCode name={nameWithExtensionOf(file)} content={content} />
        )}
      </div>
    </ReadingArea>
  );
}

function PlainOrCode({ name, content }: { name: string; content: string }) {
  const blocks = useMemo(() => buildTextBlocks(content), [content]);
  const plain = <TextBlocksBody blocks={blocks} />;
  if (content.length > MOST_CODE_CHARACTERS || !/\.[a-z\d]+$/i.test(name) || /\.(?:txt|log)$/i.test(name))
    return plain;
  return (
    <KitErrorBoundary boundary="view" fallback={plain}>
      <DeferredCodeBody code={content} name={name} />
    </KitErrorBoundary>
  );
}
