import { AnswerNote } from '../../../chat/answers/RequestCard.tsx';
import { visibleLineOf } from '../../../chat/answers/visibleText.ts';
import { useTranscriptInteractions } from '../../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { FileAttachmentChip } from '../../../media/files/FileAttachmentChip.tsx';
import { useFileLoad } from '../../../media/files/fileLoad.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

interface Attachment {
  path: string;
  filename: string;
}

export function Attachments({
  attachments,
  isChecked,
}: {
  attachments: readonly Attachment[];
  isChecked: boolean;
}) {
  const say = useTranslate();
  if (attachments.length === 0) return null;
  return (
    <div className="tamb-draft__attachments" role="group" aria-label={say(text.attachments)}>
      {attachments.map((attachment) => (
        <AttachmentRow key={attachment.path} {...attachment} isChecked={isChecked} />
      ))}
    </div>
  );
}

function AttachmentRow({ path, filename, isChecked }: Attachment & { isChecked: boolean }) {
  const say = useTranslate();
  const { agentId } = useTranscriptInteractions();
  // Reading as text fetches only the file's beginning.
  const load = useFileLoad({ read: 'text', path, agentId }, undefined, isChecked);
  const isMissing = isChecked && load !== null && 'text' in load && load.text.status === 'missing';
  return (
    <div className="tamb-draft__line">
      <FileAttachmentChip filePath={path} name={visibleLineOf(filename)} />
      {isMissing && <AnswerNote>{say(text.fileMissing)}</AnswerNote>}
    </div>
  );
}
