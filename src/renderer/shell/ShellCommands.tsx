import { type ReactNode, useState } from 'react';
import type { PaletteCommand } from '../client/paletteCommand.ts';
import { useClient } from '../client/useClient.tsx';
import { useTexts } from '../platform/messages/useTranslate.ts';
import { LazyAboutDialog } from './about/LazyAboutDialog.tsx';
import { text as aboutText } from './about/messages.ts';
import { CommandPaletteHost } from './palette/CommandPaletteHost.tsx';
import { useFeatureCommands } from './palette/featureCommands.ts';
import { usePaletteActions } from './palette/usePaletteActions.ts';
import { usePaletteToggle } from './palette/usePaletteToggle.ts';
import { HotkeyActions } from './shortcuts/HotkeyActions.tsx';
import { shortcutActionsOf } from './shortcuts/shortcutActions.ts';
import { ShortcutsHelp } from './shortcuts/ShortcutsHelp.tsx';
import { useHistoryNavigation } from './shortcuts/useHistoryNavigation.ts';
import { CycleCursorContext, useSidebarOrder } from './sidebar/useSidebarOrder.ts';

/** The window's commands, and the two ways to them: the palette and the shortcuts. */
export function ShellCommands({ children }: { children: ReactNode }) {
  const texts = useTexts();
  const { desktop } = useClient();
  const isMacPlatform = desktop.initialEnvironment.platform === 'mac';
  const [isAboutOpen, setIsAboutOpen] = useState(false);
  const about: PaletteCommand = {
    id: 'about',
    label: texts.say(aboutText.about),
    icon: 'info',
    keywords: ['version'],
    keepsStage: true,
    run: () => setIsAboutOpen(true),
  };
  const commands = [...useFeatureCommands(), about];
  const paletteActions = usePaletteActions();
  const { walk: sidebar, cycleCursorAgentId } = useSidebarOrder(paletteActions.selectAgent);
  const navigate = useHistoryNavigation();
  const togglePalette = usePaletteToggle();
  const actions = shortcutActionsOf({ texts, commands, togglePalette, navigate, sidebar });
  return (
    <HotkeyActions {...{ actions, isMacPlatform }}>
      <CycleCursorContext value={cycleCursorAgentId}>{children}</CycleCursorContext>
      {desktop.popoutAgentId === null && <CommandPaletteHost commands={commands} actions={paletteActions} />}
      <ShortcutsHelp {...{ actions, isMacPlatform }} />
      {isAboutOpen && <LazyAboutDialog onClose={() => setIsAboutOpen(false)} />}
    </HotkeyActions>
  );
}
