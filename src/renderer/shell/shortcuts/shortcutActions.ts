import type { Texts } from '../../../foundation/messages/texts.ts';
import type { CommandShortcut, PaletteCommand } from '../../client/paletteCommand.ts';
import { PALETTE_HOTKEY } from '../palette/paletteState.ts';
import { NUMBERED_ROWS } from '../sidebar/shownNumbers.ts';
import type { SidebarWalk } from '../sidebar/useSidebarOrder.ts';
import type { ShortcutAction } from './HotkeyActions.tsx';
import { text } from './messages.ts';

export interface ListedShortcut extends ShortcutAction {
  /** Without it the panel has no row of its own for the action. */
  help?: { label: string; group: CommandShortcut['group'] };
}

interface ShortcutDeps {
  texts: Texts;
  commands: readonly PaletteCommand[];
  navigate(direction: 1 | -1): void;
  togglePalette(): void;
  /** Null in a window that shows one chat only. */
  sidebar: SidebarWalk | null;
}

/** The shell's own shortcuts, and those of all commands. All of them work in the composer too. */
export function shortcutActionsOf({
  texts: { say },
  commands,
  togglePalette,
  navigate,
  sidebar,
}: ShortcutDeps): ListedShortcut[] {
  const actions: ListedShortcut[] = [
    {
      id: 'palette',
      hotkey: PALETTE_HOTKEY,
      run: togglePalette,
      help: { label: say(text.search), group: 'general' },
    },
    ...commands.flatMap((command) => {
      const { id, shortcut, keepsStage, run } = command;
      if (!shortcut) return [];
      const help = { label: command.label, group: shortcut.group };
      return { id, hotkey: shortcut.hotkey, run, yieldsToLayer: !keepsStage, help };
    }),
    ...(sidebar ? sidebarShortcuts(sidebar, say) : []),
    {
      id: 'back',
      hotkey: 'mod+[',
      run: () => navigate(-1),
      help: { label: say(text.back), group: 'navigation' },
    },
    {
      id: 'forward',
      hotkey: 'mod+]',
      run: () => navigate(1),
      help: { label: say(text.forward), group: 'navigation' },
    },
  ];
  return actions.map((action) => ({ ...action, isEnabledInContentEditable: true }));
}

function sidebarShortcuts({ step, selectAt }: SidebarWalk, say: Texts['say']): ListedShortcut[] {
  const group = 'navigation';
  const actions: ListedShortcut[] = [
    {
      id: 'previous-chat',
      hotkey: 'alt+up',
      repeats: true,
      run: () => step(-1),
      help: { label: say(text.previousChat), group },
    },
    {
      id: 'next-chat',
      hotkey: 'alt+down',
      repeats: true,
      run: () => step(1),
      help: { label: say(text.nextChat), group },
    },
    ...Array.from({ length: NUMBERED_ROWS }, (_, index) => ({
      id: `chat-${index + 1}`,
      hotkey: `mod+${index + 1}`,
      run: () => selectAt(index),
    })),
  ];
  return actions.map((action) => ({ ...action, yieldsToLayer: true }));
}
