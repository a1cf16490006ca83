import { KitChip } from '../../../platform/app-kit/chips/chips.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import type { ImageMarkupStore } from './markupStore.ts';
import { text } from './messages.ts';

/** Says in the composer that the next prompt takes the marked image along. */
export function MarkedImageChip({ store }: { store: ImageMarkupStore }) {
  const say = useTranslate();
  const { marks, isSending } = useStore(store.snapshots);
  if (marks.length === 0) return null;
  return (
    <KitChip
      data-image-edit-chip={isSending ? 'sending' : marks.length}
      size="md"
      icon="image"
      label={isSending ? say(text.preparing) : say(text.markCount, { count: marks.length })}
      disabled={isSending}
      removeLabel={say(text.exit)}
      onRemove={store.exit}
    />
  );
}
