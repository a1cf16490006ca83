import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { VaultCardDialog } from '../cards/VaultCardDialog.tsx';
import { VaultContactDialog } from '../contacts/VaultContactDialog.tsx';
import { VaultImportDialog } from '../import/VaultImportDialog.tsx';
import type { VaultKind } from '../list/listModel.ts';
import { VaultLoginDialog } from '../logins/VaultLoginDialog.tsx';

export type OpenVaultDialog =
  | { kind: 'new'; item: VaultKind }
  | { kind: 'import' }
  | { kind: 'saved'; credential: VaultCredential; isUnasked?: boolean };

interface VaultItemDialogProps {
  open: OpenVaultDialog;
  onClose(): void;
}

/** What the vault's pane has opened. */
export function VaultItemDialog({ open, onClose }: VaultItemDialogProps) {
  if (open.kind === 'import') return <VaultImportDialog onClose={onClose} />;
  if (open.kind === 'new')
    switch (open.item) {
      case 'login':
        return <VaultLoginDialog credential={null} onClose={onClose} />;
      case 'card':
        return <VaultCardDialog target={{ kind: 'add' }} onClose={onClose} />;
      case 'contact':
        return <VaultContactDialog credential={null} onClose={onClose} />;
    }
  const shared = { credential: open.credential, isUnasked: open.isUnasked, onClose };
  if (open.credential.card)
    return <VaultCardDialog {...shared} target={{ kind: 'edit', credential: open.credential }} />;
  return open.credential.contact ? <VaultContactDialog {...shared} /> : <VaultLoginDialog {...shared} />;
}
