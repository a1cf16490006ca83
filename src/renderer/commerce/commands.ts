import { use } from 'react';
import type { UseCommands } from '../client/paletteCommand.ts';
import { ShellActionsContext } from '../client/shellActions.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './vault/pane/messages.ts';

export const useCommands: UseCommands = function useVaultCommand() {
  const say = useTranslate();
  const openSettings = use(ShellActionsContext)?.openSettings;
  if (!openSettings) return [];
  return [
    {
      id: 'vault',
      label: say(text.openVault),
      icon: 'lock',
      keywords: ['vault', 'passwords', 'logins', 'cards', 'payment', 'addresses', 'contacts', 'import'],
      keepsStage: true,
      run: () => openSettings({ pane: 'vault', anchor: null }),
    },
  ];
};
