import type { DraftAttachment } from '../../client/send/drafts/composerDraft.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitBanner } from '../../platform/app-kit/banner/KitBanner.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { removeAttachment } from './intake/addFiles.ts';
import { text } from './messages.ts';

interface CardPhotoBannerProps {
  slotKey: string;
  attachments: readonly DraftAttachment[];
}

/** Offers the vault for photos of payment cards, which then leave the message. */
export function CardPhotoBanner({ slotKey, attachments }: CardPhotoBannerProps) {
  const say = useTranslate();
  const client = useClient();
  const { cardPhotos } = client;
  const flagged = useStore(cardPhotos.flaggedCardPhotos);
  const photos = attachments.flatMap(({ path }) => {
    const file = flagged.get(path);
    return file ? [{ path, file }] : [];
  });
  const count = photos.length;
  if (count === 0) return null;
  return (
    <KitBanner
      data-testid="card-photo-banner"
      banner={{
        tone: 'info',
        icon: { kind: 'glyph', name: 'credit-card', variant: 'filled' },
        announce: 'status',
        title: say(text.cardPhotoTitle, { count }),
        body: say(text.cardPhotoBody, { count }),
        actions: [
          {
            kind: 'button',
            emphasis: 'primary',
            label: say(text.saveToVault),
            intent: 'save',
            availability: 'ready',
          },
        ],
        dismiss: { kind: 'close', label: say(text.dismiss) },
      }}
      onDismiss={() => cardPhotos.unflagCardPhotos(photos.map(({ path }) => path))}
      onIntent={() => {
        for (const { path } of photos) removeAttachment(client, slotKey, path);
        cardPhotos.handOffCardPhotos(photos.map(({ file }) => file));
      }}
    />
  );
}
