import { useEffect } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import type { ListedShortcut } from './shortcutActions.ts';

const ShortcutsHelpDialog = lazyModule(() => import('./ShortcutsHelpDialog.tsx')).component(
  (module) => module.ShortcutsHelpDialog,
);

export function ShortcutsHelp(props: { actions: readonly ListedShortcut[]; isMacPlatform: boolean }) {
  const { keyboardShortcuts } = useClient();
  useEffect(() => keyboardShortcuts.attachHost(), [keyboardShortcuts]);
  return (
    useStore(keyboardShortcuts.snapshots) && (
      <ShortcutsHelpDialog {...props} onClose={keyboardShortcuts.close} />
    )
  );
}
