import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { useVaultSave } from './useVaultSave.ts';

interface ItemDialog {
  onSaved?: ((item: VaultCredential) => void) | undefined;
  onClose(): void;
}

/** Saves the item of a dialog, which closes once that worked. */
export function useItemSave({ onSaved, onClose }: ItemDialog) {
  const say = useTranslate();
  const saving = useVaultSave();
  return {
    saving,
    save(put: () => Promise<VaultCredential>): void {
      async function task() {
        const item = await put();
        onSaved?.(item);
      }
      void saving.run(task, say(text.saveFailed)).then((isSaved) => isSaved && onClose());
    },
  };
}
