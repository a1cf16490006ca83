import { useDeleteCanvas } from '../../client/library/useDeleteCanvas.ts';
import { useAlert } from '../../client/notices/useAlert.ts';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { planFocusAfterRemoval } from '../planFocusAfterRemoval.ts';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';

interface DeletePageItemProps {
  itemKey: string;
  canvas: { storeId: string; canvasId: string; title: string };
}

/** In a page's menu. Asks before it deletes. */
export function DeletePageItem({ itemKey, canvas }: DeletePageItemProps) {
  const say = useTranslate();
  const alerts = useAlert();
  const deleteCanvas = useDeleteCanvas();
  const { storeId, canvasId, title } = canvas;
  async function ask() {
    const goOn = planFocusAfterRemoval(itemKey);
    const isDeleted = await alerts.raise({
      kind: 'confirm',
      title: say(text.deleteTitle, { title: title || say(sharedText.untitled) }),
      description: say(text.deleteDetail),
      confirmLabel: say(text.delete),
      cancelLabel: say(sharedText.cancel),
      destructive: true,
      async perform() {
        try {
          await deleteCanvas({ kind: 'store', storeId, canvasId });
          return null;
        } catch (error) {
          captureError(error, { area: 'library-pages', level: 'warning' });
          return say(sharedText.failed);
        }
      },
    });
    if (isDeleted) goOn();
  }
  return (
    <KitMenu.Item tone="danger" leading={<Icon name="trash" />} onSelect={() => void ask()}>
      {say(text.delete)}
    </KitMenu.Item>
  );
}
