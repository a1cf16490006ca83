import type { VaultPaneParams } from '../../../../commerce/vault/pane/vaultPaneParams.ts';
import { VaultSettingsPane } from '../../../../commerce/vault/pane/VaultSettingsPane.tsx';
import type { EntrypointViewProps } from '../../../../platform/navigation/catalog/entrypoint.ts';
import { useNavigation } from '../../../../platform/navigation/views/NavigationProvider.tsx';
import vault from './entrypoint.ts';

export default function VaultPane({ link }: EntrypointViewProps<VaultPaneParams>) {
  const navigation = useNavigation();
  return (
    <VaultSettingsPane
      params={link.params ?? {}}
      onTabChange={(tab) =>
        void navigation.open(vault.link(tab === 'all' ? {} : { vaultTab: tab }), { history: 'replace' })
      }
    />
  );
}
