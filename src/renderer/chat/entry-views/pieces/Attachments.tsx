import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { type Attachment, isOnTheWeb } from '../../../media/attachment.ts';
import { useDownload } from '../../../media/files/useFileActions.ts';
import { useMediaAccess } from '../../../media/mediaAccess.ts';
import { writeClipboard } from '../../../platform/clipboard/writeClipboard.ts';
import { attachmentsOf } from '../../rows/entryAttachments.ts';
import { entryTimestampOf } from '../../rows/entryTraits.ts';
import { MessageAttachmentList } from '../body/MessageAttachmentList.tsx';
import { hasArrived } from '../hover-actions/useMessageActions.ts';
import { EntryRowShell } from '../shell/EntryRowShell.tsx';
import { RowContent } from '../shell/RowContent.tsx';

type Role = 'user' | null;

/** A file that was sent by itself. Copying gives a picture as such, and of anything else its address. */
export function StandaloneAttachmentRow({ entry, role }: { entry: TranscriptEntry; role: Role }) {
  const access = useMediaAccess();
  const attachments = attachmentsOf(entry);
  const { source = '', kind } = attachments[0] ?? {};
  const copy = async () => {
    if (kind !== 'image' || isOnTheWeb(source)) return writeClipboard(source);
    const { copyPicture } = await import('../../../media/copyImage.ts');
    await copyPicture(access, source);
  };
  return <AttachmentRow {...{ entry, role, attachments }} onCopy={copy} />;
}

/** The files of one send. Replies and reactions go to the first. */
export function AttachmentGroupFrame({ entries, role }: { entries: readonly TranscriptEntry[]; role: Role }) {
  const [entry] = entries;
  return entry && <AttachmentRow {...{ entry, role }} attachments={entries.flatMap(attachmentsOf)} />;
}

interface AttachmentRowProps {
  entry: TranscriptEntry;
  role: Role;
  attachments: readonly Attachment[];
  onCopy?: () => Promise<void>;
}

function AttachmentRow({ entry, role, attachments, onCopy }: AttachmentRowProps) {
  const download = useDownload();
  const downloadable = hasArrived(entry) ? attachments.filter(({ source }) => !isOnTheWeb(source)) : [];
  const onDownload = downloadable.length > 0 ? () => void download(downloadable) : undefined;
  return (
    <EntryRowShell {...{ entry, onCopy, onDownload }}>
      <RowContent role={role} isBare timestampMs={entryTimestampOf(entry)}>
        <MessageAttachmentList attachments={attachments} />
      </RowContent>
    </EntryRowShell>
  );
}
