import { changedElsewhereText } from '../../client/changedElsewhere.ts';
import { useOrvoBotFileActions } from '../../client/directory/useOrvoBotFiles.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useAlert } from '../../client/notices/useAlert.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { StoreFileRemoval } from '../storeFiles.ts';
import { planFocusAfterRemoval } from '../planFocusAfterRemoval.ts';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import type { ItemOfKind } from './LibraryItemRow.tsx';
import { LibraryRow } from './LibraryRow.tsx';
import { FileLead } from './MediaRow.tsx';

export function StoreFileRow({ item }: { item: ItemOfKind<'store-file'> }) {
  const { name, removal } = item.file;
  return (
    <LibraryRow
      item={item}
      name={name}
      lead={<FileLead name={name} />}
      isOpenable={false}
      actions={removal && <RemoveFileItem itemKey={item.key} {...{ name, removal }} />}
    />
  );
}

interface RemoveFileItemProps {
  itemKey: string;
  name: string;
  removal: StoreFileRemoval;
}

function RemoveFileItem({ itemKey, name, removal }: RemoveFileItemProps) {
  const say = useTranslate();
  const alerts = useAlert();
  const showToast = useShowToast();
  const { remove, removeOwn, isRemoving } = useOrvoBotFileActions();
  async function askToRemove() {
    const goOn = planFocusAfterRemoval(itemKey);
    const isWanted = await alerts.raise({
      kind: 'confirm',
      title: say(text.removeTitle, { 0: name }),
      description: say(removal.store === 'bot' ? text.removeSharedDetail : text.removeDetail),
      confirmLabel: say(text.remove),
      cancelLabel: say(sharedText.cancel),
      destructive: true,
    });
    if (!isWanted) return;
    const { agentId } = removal;
    try {
      if (removal.store === 'bot') await remove(agentId, removal.file);
      else await removeOwn({ agentId, path: removal.path });
      goOn();
    } catch (error) {
      showToast({ kind: 'error', text: changedElsewhereText(error) ?? say(sharedText.failed) });
    }
  }
  return (
    <KitMenu.Item
      tone="danger"
      leading={<Icon name="trash" />}
      disabled={isRemoving}
      onSelect={() => void askToRemove()}
    >
      {say(text.remove)}
    </KitMenu.Item>
  );
}
