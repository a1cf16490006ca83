import { useId } from 'react';
import type { BotFile, BotFileListing } from '../../../../contracts/host/botContents.ts';
import { changedElsewhereText } from '../../../client/changedElsewhere.ts';
import { useOrvoBotFileActions, useOrvoBotFiles } from '../../../client/directory/useOrvoBotFiles.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { useAlert } from '../../../client/notices/useAlert.ts';
import { shownValueOf } from '../../../client/reads/readView.tsx';
import { InfoPaneEmptyCopy } from '../../../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPaneSection } from '../../../platform/app-kit/info-pane/sections.tsx';
import { ShowMoreList } from '../../../platform/app-kit/info-pane/ShowMoreList.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { FilePickButton } from '../FilePickButton.tsx';
import { FileRow, UploadRow } from './fileRows.tsx';
import { text } from './messages.ts';
import { useUploads } from './useUploads.ts';

/** The files that a Bot reads while it works. */
export function FilesLibrary({ agentId }: { agentId: string }) {
  const say = useTranslate();
  const showToast = useShowToast();
  const alerts = useAlert();
  const headingId = useId();
  const read = useOrvoBotFiles(agentId);
  const { remove, isRemoving } = useOrvoBotFileActions();
  const { uploads, add } = useUploads(agentId);

  async function askToRemove(file: BotFile) {
    const { name } = file;
    const isWanted = await alerts.raise({
      kind: 'confirm',
      title: say(text.removeTitle, { name }),
      description: say(text.removeDetail),
      confirmLabel: say(text.remove),
      destructive: true,
    });
    if (!isWanted) return;
    await remove(agentId, file).catch((error: unknown) =>
      showToast({ kind: 'error', text: changedElsewhereText(error) ?? say(text.removeFailed, { name }) }),
    );
  }
  const renderList = ({ files, canEdit }: BotFileListing) =>
    files.length + uploads.length === 0 ? (
      <InfoPaneEmptyCopy>{say(text.noFiles)}</InfoPaneEmptyCopy>
    ) : (
      <ShowMoreList
        headingId={headingId}
        pageSize={8}
        items={files.toSorted((one, other) => other.updatedAtMs - one.updatedAtMs)}
        renderRow={(file) => (
          <FileRow
            key={file.path}
            {...{ file, canEdit }}
            disabled={isRemoving}
            onRemove={() => void askToRemove(file)}
          />
        )}
      >
        {uploads.map((upload) => (
          <UploadRow key={upload.key} upload={upload} />
        ))}
      </ShowMoreList>
    );
  const uploadButton = shownValueOf(read)?.canEdit && (
    <FilePickButton size="sm" onPick={(files) => void add(files)}>
      {say(text.upload)}
    </FilePickButton>
  );
  return (
    <InfoPaneSection heading={say(text.files)} headingId={headingId} headingTrailing={uploadButton}>
      {read.row({ value: renderList })}
    </InfoPaneSection>
  );
}
