import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { type Attachment, isOnTheWeb } from '../../../media/attachment.ts';
import { useDownload } from '../../../media/files/useFileActions.ts';
import { useMediaAccess } from '../../../media/mediaAccess.ts';
import { writeClipboard } from '../../../platform/clipboard/writeClipboard.ts';
import { attachmentsOf } from '../../rows/entryAttachments.ts';
import { entryTimestampOf } from '../../rows/entryTraits.ts';
import { MessageAttachmentList } from '../body/MessageAttachmentList.tsx';
import { hasArrived, type MessageHandlers } from '../hover-actions/useMessageActions.ts';
import { EntryRowShell, type EntryRowShellProps } from '../shell/EntryRowShell.tsx';
import { RowContent } from '../shell/RowContent.tsx';

type Role = 'user' | null;

/**
 * A single picture that isn't on the web is copied as a picture, and any other single file as its address. Several
 * files aren't copied.
 */
function useAttachmentHandlers(
  entry: TranscriptEntry,
  attachments: readonly Attachment[],
): Pick<MessageHandlers, 'onCopy' | 'onDownload'> {
  const access = useMediaAccess();
  const download = useDownload();
  const [first, ...others] = attachments;
  const copy = async ({ source, kind }: Attachment) => {
    if (kind !== 'image' || isOnTheWeb(source)) return writeClipboard(source);
    const { copyPicture } = await import('../../../media/copyImage.ts');
    await copyPicture(access, source);
  };
  const downloadable = hasArrived(entry) ? attachments.filter(({ source }) => !isOnTheWeb(source)) : [];
  return {
    onCopy: first && others.length === 0 ? () => copy(first) : undefined,
    onDownload: downloadable.length > 0 ? () => void download(downloadable) : undefined,
  };
}

interface AttachmentShellProps extends Pick<EntryRowShellProps, 'entry' | 'isEntryEnd' | 'children'> {
  attachments: readonly Attachment[];
}

/** The row shell of files that came without text. */
export const AttachmentShell = ({ attachments, ...shell }: AttachmentShellProps) => (
  <EntryRowShell {...shell} {...useAttachmentHandlers(shell.entry, attachments)} />
);

/** A file that was sent by itself. */
export const StandaloneAttachmentRow = ({ entry, role }: { entry: TranscriptEntry; role: Role }) => (
  <AttachmentRow {...{ entry, role }} attachments={attachmentsOf(entry)} />
);

/** The files of one send. Replies and reactions go to the first. */
export function AttachmentGroupFrame({ entries, role }: { entries: readonly TranscriptEntry[]; role: Role }) {
  const [entry] = entries;
  return entry && <AttachmentRow {...{ entry, role }} attachments={entries.flatMap(attachmentsOf)} />;
}

interface AttachmentRowProps {
  entry: TranscriptEntry;
  role: Role;
  attachments: readonly Attachment[];
}

const AttachmentRow = ({ entry, role, attachments }: AttachmentRowProps) => (
  <AttachmentShell {...{ entry, attachments }}>
    <RowContent role={role} isBare timestampMs={entryTimestampOf(entry)}>
      <MessageAttachmentList attachments={attachments} />
    </RowContent>
  </AttachmentShell>
);
