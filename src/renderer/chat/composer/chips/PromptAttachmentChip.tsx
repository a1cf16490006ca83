import { useDraggable, useDroppable } from '@dnd-kit/core';
import type { KeyboardEvent } from 'react';
import { fileKindOf } from '../../../../foundation/model/files/fileKinds.ts';
import type { DraftAttachment } from '../../../client/send/drafts/composerDraft.ts';
import { useResolvedMedia } from '../../../media/resolution/useResolvedMedia.ts';
import { FileKindIcon } from '../../../platform/app-kit/icons/FileKindIcon.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { byteSizeText } from '../../../platform/messages/byteSizeText.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { text } from '../messages.ts';

export interface PromptAttachmentChipProps {
  attachment: DraftAttachment;
  /** From 1, among the staged files of this name. */
  sameNameNumber: number;
  /** How far it gives way to the chip that is being dragged. */
  shiftPx: number;
  onRemove(filePath: string): void;
  onNudge(event: KeyboardEvent): void;
}

/** The file's icon stands in until the picture is there, and when there is none. */
function Thumbnail({ path, kind }: { path: string; kind: 'image' | 'video' }) {
  // By way of the cache, where the sent file's row finds it again.
  const media = useResolvedMedia(path);
  if (media?.status !== 'ready') return <FileKindIcon kind={kind} size={28} />;
  return media.kind === 'video' ? (
    <video src={media.src} muted preload="metadata" />
  ) : (
    <img src={media.src} alt="" draggable={false} />
  );
}

export function PromptAttachmentChip({
  attachment,
  sameNameNumber,
  shiftPx,
  onRemove,
  onNudge,
}: PromptAttachmentChipProps) {
  const { say, locale } = useTexts();
  const { path, size } = attachment;
  const drag = useDraggable({ id: path });
  const drop = useDroppable({ id: path });
  const name =
    sameNameNumber > 1
      ? say(text.sameName, { name: attachment.name, number: sameNameNumber })
      : attachment.name;
  const kind = fileKindOf(attachment.name);
  const isMedia = kind === 'image' || kind === 'video';
  return (
    <div
      ref={(element) => {
        drag.setNodeRef(element);
        drop.setNodeRef(element);
      }}
      {...drag.listeners}
      className="tamb-prompt-attachment"
      role="listitem"
      aria-label={name}
      title={name}
      data-form={isMedia ? 'media' : 'file'}
      data-dragging={drag.isDragging || undefined}
      style={{ transform: `translateX(${drag.transform?.x ?? shiftPx}px)` }}
      onKeyDown={onNudge}
    >
      {isMedia ? (
        <Thumbnail path={path} kind={kind} />
      ) : (
        <>
          <FileKindIcon kind={kind === 'unknown' ? 'generic' : kind} size={28} />
          <span>
            <KitText level="body2" truncate>
              {name}
            </KitText>
            {size !== undefined && (
              <KitText level="caption" color="tertiary">
                {byteSizeText(size, locale)}
              </KitText>
            )}
          </span>
        </>
      )}
      {/* To clear several, users keep pressing at the same place, where the next chip arrives. */}
      <button
        type="button"
        data-step
        aria-label={say(text.removeNamed, { name })}
        onClick={() => onRemove(path)}
      >
        <Icon name="x" size="xs" />
      </button>
    </div>
  );
}
