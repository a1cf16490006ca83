import { KitChip } from '../../../platform/app-kit/chips/chips.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { type ImageMarkupStore, imageToSend } from './markupStore.ts';
import { text } from './messages.ts';

/** Says in the composer that the next prompt takes the marked image along. */
export function MarkedImageChip({ store }: { store: ImageMarkupStore }) {
  const say = useTranslate();
  const snapshot = useStore(store.snapshots);
  const image = imageToSend(snapshot);
  if (!image) return null;
  const { isSending } = snapshot;
  const count = image.marks.length;
  return (
    <KitChip
      data-image-edit-chip={isSending ? 'sending' : count}
      size="md"
      icon="image"
      label={isSending ? say(text.preparing) : say(text.markCount, { count })}
      disabled={isSending}
      removeLabel={say(text.exit)}
      onRemove={store.exit}
    />
  );
}
