import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { HTML_PREVIEW_ESCAPE, HTML_PREVIEW_INCOMPLETE } from '../../../foundation/frames/htmlPreviewFrame.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { FileViewerLoading } from '../../media/files/FileViewerState.tsx';
import { noteMediaFailure, useMediaAccess } from '../../media/mediaAccess.ts';
import { ContentFrame } from '../../platform/content-frame/ContentFrame.tsx';
import type { ContentFrameHandle } from '../../platform/content-frame/openContentFrame.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { FileNote } from '../FileNote.tsx';
import { text } from './messages.ts';
import { useNoteFileStatus } from '../noteFileLoad.ts';
import type { ShownFile } from '../shownFile.ts';
import './html.css';

/** An HTML file as a page, in a frame that reaches nothing. */
export function HtmlPage({ file, onLost }: { file: ShownFile; onLost(): void }) {
  const say = useTranslate();
  const address = useStagedPage(file, onLost);
  const [isLoaded, setIsLoaded] = useState(false);
  const [isIncomplete, setIsIncomplete] = useState(false);
  useNoteFileStatus(isLoaded ? 'ready' : 'pending');
  const watchLoad = useCallback((frame: ContentFrameHandle | null) => {
    const note = () => setIsLoaded(true);
    frame?.element.addEventListener('load', note);
    return () => frame?.element.removeEventListener('load', note);
  }, []);
  const onMessage = (message: unknown, frame: ContentFrameHandle) => {
    const type = isUnknownRecord(message) ? message.type : null;
    if (type === HTML_PREVIEW_ESCAPE) frame.passEscape();
    if (type === HTML_PREVIEW_INCOMPLETE) setIsIncomplete(true);
  };
  return (
    <div className="tamb-html-file">
      {isIncomplete && <FileNote note={text.pageIncomplete} />}
      {address !== null && (
        <ContentFrame
          ref={watchLoad}
          address={address}
          title={file.name}
          className="tamb-html-file__page"
          isRead
          onMessage={onMessage}
          onLost={onLost}
        />
      )}
      {!isLoaded && <FileViewerLoading label={say(text.loadingPage)} />}
    </div>
  );
}

/** Null until the host has an address for the page. */
function useStagedPage({ path, agentId }: ShownFile, onFailed: () => void): string | null {
  const access = useMediaAccess();
  const [address, setAddress] = useState<string | null>(null);
  const fail = useEffectEvent((error: unknown) => {
    noteMediaFailure(error);
    onFailed();
  });
  useEffect(() => {
    let isCurrent = true;
    access.stageHtml({ path, ...withoutAbsent({ agentId }) }).then(
      ({ frameUrl }) => isCurrent && setAddress(frameUrl),
      (error: unknown) => isCurrent && fail(error),
    );
    return () => {
      isCurrent = false;
    };
  }, [access, path, agentId]);
  return address;
}
