import type { DraftAttachment } from '../../client/send/drafts/composerDraft.ts';
import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { composerRegistryOf } from './composerRegistry.ts';
import { changeAttachments, removeAttachment } from './intake/addFiles.ts';

const AttachmentStrip = lazyModule(() => import('./chips/AttachmentStrip.tsx')).component(
  (module) => module.AttachmentStrip,
);

interface DraftAttachmentsProps {
  slotKey: string;
  attachments: readonly DraftAttachment[];
}

export function DraftAttachments({ slotKey, attachments }: DraftAttachmentsProps) {
  const client = useClient();
  if (attachments.length === 0) return null;
  return (
    <AttachmentStrip
      attachments={attachments}
      onReorder={(next) => changeAttachments(client, slotKey, () => next)}
      onRemove={(path) => {
        removeAttachment(client, slotKey, path);
        composerRegistryOf(client).fields.get(slotKey)?.focus();
      }}
    />
  );
}
