import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import { type ImageMarkupStore, type ImageTarget, marksOn, openMarkupOf } from './markupStore.ts';
import { text } from './messages.ts';

/** Buttons for the viewer's own toolbar. */
export function ImageMarkupToolbar({ store, ...target }: ImageTarget & { store: ImageMarkupStore }) {
  const say = useTranslate();
  const snapshot = useStore(store.snapshots);
  const open = openMarkupOf(snapshot, target);
  if (!open) return null;
  const { armed } = open;
  const { isSending } = snapshot;
  const pencilLabel = say(armed ? text.disarm : text.arm);
  return (
    <>
      {armed && (
        <Tooltip content={say(text.undo)}>
          <IconButton
            data-step
            icon="arrow-u-up-left"
            aria-label={say(text.undo)}
            disabled={isSending || marksOn(snapshot, target.source).length === 0}
            onClick={store.undo}
          />
        </Tooltip>
      )}
      <Tooltip content={pencilLabel}>
        <IconButton
          icon="pencil"
          aria-label={pencilLabel}
          isSelected={armed}
          disabled={isSending}
          onClick={store.toggleArmed}
        />
      </Tooltip>
    </>
  );
}
