import {
  closestCenter,
  DndContext,
  type DragOverEvent,
  PointerSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { type KeyboardEvent, useState } from 'react';
import type { DraftAttachment } from '../../../client/send/drafts/composerDraft.ts';
import { scrollByWheel } from '../../../platform/behaviours/horizontalScroll.ts';
import { directionalArrowStep, mirrorForDirection } from '../../../platform/input/readingDirection.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import './attachmentStrip.css';
import { PromptAttachmentChip } from './PromptAttachmentChip.tsx';

/** Gap between chips, as in the style sheet. */
const GAP_PX = 12;
const pointerOptions = { activationConstraint: { distance: 4 } };

export interface AttachmentStripProps {
  attachments: readonly DraftAttachment[];
  onReorder(attachments: readonly DraftAttachment[]): void;
  onRemove(filePath: string): void;
}

/** The staged files. Dragging reorders them, and so do the arrow keys on a chip's button. */
export function AttachmentStrip({ attachments, onReorder, onRemove }: AttachmentStripProps) {
  const say = useTranslate();
  const sensors = useSensors(useSensor(PointerSensor, pointerOptions));
  const [drag, setDrag] = useState<{ from: number; to: number; widthPx: number } | null>(null);

  const move = (from: number, to: number) => {
    const moved = attachments[from];
    if (moved && attachments[to]) onReorder(attachments.toSpliced(from, 1).toSpliced(to, 0, moved));
  };
  const onDragOver = ({ active, over }: DragOverEvent) => {
    const indexOf = (id: unknown) => attachments.findIndex(({ path }) => path === id);
    const widthPx = active.rect.current.initial?.width ?? 0;
    setDrag({ from: indexOf(active.id), to: indexOf((over ?? active).id), widthPx });
  };
  const shiftOf = (index: number) => {
    if (!drag || index < Math.min(drag.from, drag.to) || index > Math.max(drag.from, drag.to)) return 0;
    return mirrorForDirection(Math.sign(drag.from - index) * (drag.widthPx + GAP_PX));
  };
  const nudge = (index: number) => (event: KeyboardEvent) => {
    const step = directionalArrowStep(event.key);
    if (step === null) return;
    event.preventDefault();
    move(index, index + step);
  };

  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      onDragOver={onDragOver}
      onDragCancel={() => setDrag(null)}
      onDragEnd={() => {
        if (drag) move(drag.from, drag.to);
        setDrag(null);
      }}
    >
      <div
        ref={scrollByWheel}
        className="tamb-prompt-attachments"
        role="list"
        aria-label={say(text.attachments)}
        data-sorting={drag ? '' : undefined}
      >
        {attachments.map((attachment, index) => (
          <PromptAttachmentChip
            key={attachment.path}
            attachment={attachment}
            sameNameNumber={
              attachments.slice(0, index + 1).filter(({ name }) => name === attachment.name).length
            }
            shiftPx={shiftOf(index)}
            onRemove={onRemove}
            onNudge={nudge(index)}
          />
        ))}
      </div>
    </DndContext>
  );
}
