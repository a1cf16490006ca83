import { type ReactNode, useRef, useState } from 'react';
import { CardStage } from '../chat/stage/CardStage.tsx';
import {
  type ArtifactLoadStatus,
  useCloudAgentArtifactStages,
} from '../client/cloud-agents/useArtifactStages.ts';
import { useClient } from '../client/useClient.tsx';
import { useDownload } from '../media/files/useFileActions.ts';
import { FileKindIcon } from '../platform/app-kit/icons/FileKindIcon.tsx';
import { KitText } from '../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { Button } from '../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../platform/ui-kit/buttons/IconButton.tsx';
import './fileFrame.css';
import type { FileSearch } from './find/fileSearch.ts';
import { FileFindOverlay } from './find/FileFindOverlay.tsx';
import { text } from './messages.ts';
import { leaveSearch } from './find/leaveSearch.ts';
import { selectWholeText } from '../platform/behaviours/selectWholeText.ts';
import { NoteFileLoadContext } from './noteFileLoad.ts';
import type { ShownFile } from './shownFile.ts';
import { InFileStageContext, TextDownloadButton } from './TextDownloadButton.tsx';
import { useReadingPlace } from './useReadingPlace.ts';

interface FileFrameProps {
  file: ShownFile;
  /** The sheet that is shown: the reader has a place in each. */
  sheetIndex?: number;
  /** Controls of the viewer, in the header. */
  tools?: ReactNode;
  /** For a file whose text can be searched. */
  find?: FileSearch | undefined;
  children: ReactNode;
}

/** The large view of a file: its name, what can be done with it, and the viewer of its kind. */
export function FileFrame({ file, sheetIndex = 0, tools, find, children }: FileFrameProps) {
  const say = useTranslate();
  const { name, kind, path, onClose } = file;
  const isMac = useClient().desktop.initialEnvironment.platform === 'mac';
  const frame = useRef<HTMLDivElement>(null);
  const [load, noteLoad] = useState<ArtifactLoadStatus>('pending');
  useCloudAgentArtifactStages(file.agentId, path, load);
  useReadingPlace(frame, JSON.stringify([file.agentId, path, sheetIndex]), find);
  return (
    <CardStage
      title={name}
      header={({ titleId, dismiss }) => (
        <header className="tamb-card-stage__header tamb-file-header">
          <FileKindIcon kind={kind === 'unknown' ? 'generic' : kind} size={24} />
          <KitText as="h2" id={titleId} level="heading3" truncate>
            <bdi>{name}</bdi>
          </KitText>
          {tools}
          {find && <FindButton find={find} />}
          <TextDownloadButton href={path} downloadName={name} appearance="stage" />
          <IconButton variant="ghost" icon="x" aria-label={say(text.close)} onClick={dismiss} />
        </header>
      )}
      onClose={onClose}
    >
      <div
        ref={frame}
        className="tamb-file-frame"
        onKeyDown={(event) => {
          selectWholeText(event, { isMac });
          if (find) leaveSearch(event, find.close);
        }}
      >
        <InFileStageContext value>
          <NoteFileLoadContext value={noteLoad}>{children}</NoteFileLoadContext>
        </InFileStageContext>
        {find && <FileFindOverlay {...{ find, frame }} />}
      </div>
    </CardStage>
  );
}

function FindButton({ find }: { find: FileSearch }) {
  const say = useTranslate();
  const isReady = useStore(find.isReady);
  if (!isReady) return null;
  const label = say(text.findInFile);
  return <IconButton variant="ghost" icon="search" aria-label={label} title={label} onClick={find.open} />;
}

/** The button beside the message that a file can't be shown. */
export function DownloadAction({ file: { path, name } }: { file: ShownFile }) {
  const say = useTranslate();
  const download = useDownload();
  return (
    <Button size="sm" variant="secondary" onClick={() => void download([{ source: path, name }])}>
      {say(text.download)}
    </Button>
  );
}
