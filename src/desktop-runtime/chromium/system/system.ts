import type { Channels } from '../../contract/channels.ts';
import type { Facts } from '../../contract/facts.ts';
import type { System } from '../../contract/system.ts';
import type { Windows } from '../../contract/windows.ts';
import { later } from '../later.ts';
import type { DesktopDisplay } from '../x11/desktopDisplay.ts';
import { createClipboard } from './clipboard.ts';
import { readLocale } from './locale.ts';
import { openWithDesktop } from './openWithDesktop.ts';
import { createAsk } from './question.ts';
import { createDisplays } from './screens.ts';

export interface SystemParts extends Pick<System, 'theme' | 'power' | 'notice'> {
  facts: Facts;
  desktop: DesktopDisplay;
  windows: Windows;
  channels: Channels;
  env: NodeJS.ProcessEnv;
}

export function createSystem(parts: SystemParts): System {
  const { facts, theme, power, notice, desktop, windows, channels, env } = parts;
  return {
    theme,
    ...readLocale(env),
    ...openWithDesktop(facts),
    ask: createAsk(windows, channels),
    power,
    displays: createDisplays(desktop, channels),
    notice,
    // LATER(app-menu): app windows have no menu bar, so the menu and its shortcuts go nowhere.
    menu: { set: () => {} },
    clipboard: createClipboard(windows),
    pickFile: async () => later('System.pickFile'),
    pickTarget: async () => later('System.pickTarget'),
  };
}
