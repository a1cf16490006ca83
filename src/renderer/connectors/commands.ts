import { use } from 'react';
import type { UseCommands } from '../client/paletteCommand.ts';
import { ShellActionsContext } from '../client/shellActions.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './catalog/messages.ts';

export const useCommands: UseCommands = function useMarketplaceCommand() {
  const say = useTranslate();
  const openCustomize = use(ShellActionsContext)?.openCustomize;
  if (!openCustomize) return [];
  return [
    {
      id: 'marketplace',
      label: say(text.openPlugins),
      icon: 'grid-plus',
      keywords: ['plugins', 'connectors', 'apps', 'integrations', 'mcp', 'tools'],
      keepsStage: true,
      run: () => openCustomize(),
    },
  ];
};
