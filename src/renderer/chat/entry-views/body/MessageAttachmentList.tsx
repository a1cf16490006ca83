import { fileKindOf } from '../../../../foundation/model/files/fileKinds.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { formatByteSize } from '../../../platform/text/formatByteSize.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { attachmentNamesOf, type MessageAttachment } from './bodyLayout.ts';
import './messageBody.css';
import { text } from './messages.ts';

// LATER(attachments): each is a `FileAttachmentChip`, which opens and downloads its file.
export function MessageAttachmentList({ attachments }: { attachments: readonly MessageAttachment[] }) {
  const { say, locale } = useTexts();
  return (
    <div className="tamb-message-attachments" role="group" aria-label={say(text.attachments)}>
      {attachmentNamesOf(attachments).map(({ name, sameNameNumber: number }, index) => {
        const byteSize = attachments[index]?.byteSize;
        return (
          <span key={index} className="tamb-message-attachments__file" title={name}>
            <Icon name={fileKindOf(name) === 'image' ? 'image' : 'file'} size="sm" />
            <bdi>{number ? say(text.numberedFile, { name, number }) : name}</bdi>
            {byteSize !== undefined && <small>{formatByteSize(byteSize, locale)}</small>}
          </span>
        );
      })}
    </div>
  );
}
