import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { writeClipboard } from '../../../platform/clipboard/writeClipboard.ts';
import { entryTimestampOf } from '../../rows/entryTraits.ts';
import { type MessageAttachment, readAttachments } from '../body/bodyLayout.ts';
import { MessageAttachmentList } from '../body/MessageAttachmentList.tsx';
import { EntryRowShell } from '../shell/EntryRowShell.tsx';
import { RowContent } from '../shell/RowContent.tsx';

function attachmentsOf(entry: TranscriptEntry): MessageAttachment[] {
  if (entry.kind === 'user-attachment') return [{ url: entry.file_path, name: entry.file_name }];
  return entry.kind === 'send-message' ? readAttachments([entry.message]) : [];
}

/** Files that were sent by themselves. */
// LATER(attachments): `StandaloneAttachmentRow`, and `AttachmentGroupFrame` with its tiles (`AttachmentGroupItem`) and downloads.
export function AttachmentRow({
  entries,
  role,
}: {
  entries: readonly TranscriptEntry[];
  role: 'user' | null;
}) {
  const [entry] = entries;
  if (!entry) return null;
  const attachments = entries.flatMap(attachmentsOf);
  return (
    <EntryRowShell entry={entry} onCopy={() => writeClipboard(attachments.map(({ url }) => url).join('\n'))}>
      <RowContent role={role} isBare timestampMs={entryTimestampOf(entry)}>
        <MessageAttachmentList attachments={attachments} />
      </RowContent>
    </EntryRowShell>
  );
}
