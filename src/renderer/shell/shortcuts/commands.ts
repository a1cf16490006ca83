import type { UseCommands } from '../../client/paletteCommand.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useShellFrame } from '../layout/shellFrame.ts';
import { text } from './messages.ts';

export const useCommands: UseCommands = () => {
  const say = useTranslate();
  const { keyboardShortcuts, desktop, uiState } = useClient();
  const isUnreadOnly = useStore(uiState.isSidebarUnreadOnly);
  const { toggleSidebar } = useShellFrame();
  const sidebar = {
    id: 'toggle-sidebar',
    label: say(text.toggleSidebar),
    icon: 'layout-sidebar-left',
    keywords: ['collapse', 'expand', 'hide', 'show'],
    shortcut: { hotkey: 'mod+\\', group: 'general' },
    run: () => toggleSidebar('command'),
  } as const;
  const unreadOnly = {
    id: 'unread-only',
    label: say(text.unreadOnly),
    icon: 'bell-dot',
    keywords: ['filter', 'sidebar', 'bots'],
    isActive: isUnreadOnly,
    run: () => uiState.setSidebarUnreadOnly(!isUnreadOnly),
  } as const;
  return [
    ...(desktop.popoutAgentId === null ? [sidebar, unreadOnly] : []),
    {
      id: 'keyboard-shortcuts',
      label: say(text.keyboardShortcuts),
      icon: 'command',
      keywords: ['keys', 'hotkeys', 'help'],
      shortcut: { hotkey: 'mod+/', group: 'general' },
      keepsStage: true,
      run: keyboardShortcuts.toggle,
    },
  ];
};
