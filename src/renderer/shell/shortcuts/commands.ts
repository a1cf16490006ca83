import type { UseCommands } from '../../client/paletteCommand.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useShellFrame } from '../layout/shellFrame.ts';
import { text } from './messages.ts';

export const useCommands: UseCommands = () => {
  const say = useTranslate();
  const { keyboardShortcuts, desktop } = useClient();
  const { toggleSidebar } = useShellFrame();
  const sidebar = {
    id: 'toggle-sidebar',
    label: say(text.toggleSidebar),
    icon: 'layout-sidebar-left',
    keywords: ['collapse', 'expand', 'hide', 'show'],
    shortcut: { hotkey: 'mod+\\', group: 'general' },
    run: () => toggleSidebar('command'),
  } as const;
  return [
    ...(desktop.popoutAgentId === null ? [sidebar] : []),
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
