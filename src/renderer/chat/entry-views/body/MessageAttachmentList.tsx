import type { AttachmentListProps } from '../../../media/AttachmentList.tsx';
import { attachmentMeasures, attachmentsHeight } from '../../../media/attachmentLayout.ts';
import { lazyModule } from '../../../platform/lazyModule.tsx';

const AttachmentList = lazyModule(
  () => import('../../../media/AttachmentList.tsx'),
).component<AttachmentListProps>((module) => module.AttachmentList);

/** Reserves its height before its code and its pictures have loaded. */
export function MessageAttachmentList({
  attachments,
  isBelowProse = false,
}: AttachmentListProps & { isBelowProse?: boolean }) {
  const paddingBlockStart = isBelowProse ? attachmentMeasures.belowProsePx : 0;
  return (
    <div
      className="tamb-message-attachments"
      data-find-skip="card"
      style={{ height: paddingBlockStart + attachmentsHeight(attachments), paddingBlockStart }}
    >
      <AttachmentList attachments={attachments} />
    </div>
  );
}
