import { join } from 'node:path';
import type { Channels } from '../../contract/channels.ts';
import type { Facts } from '../../contract/facts.ts';
import type { System } from '../../contract/system.ts';
import type { DesktopDisplay } from '../x11/desktopDisplay.ts';
import { createTray } from '../desktop-services/tray/tray.ts';
import { hasDictionary } from '../browser/dictionaries.ts';
import { createClipboard } from './clipboard.ts';
import { readLocale } from './locale.ts';
import { openWithDesktop } from './openWithDesktop.ts';
import { createPickers, type PickerParts } from './pickers.ts';
import { createAsk } from './question.ts';
import { createDisplays } from './screens.ts';

export interface SystemParts extends Pick<System, 'theme' | 'power' | 'notice'>, Omit<PickerParts, 'ask'> {
  facts: Facts;
  desktop: DesktopDisplay;
  channels: Channels;
  env: NodeJS.ProcessEnv;
}

export function createSystem(parts: SystemParts): System {
  const { facts, theme, power, notice, desktop, windows, channels, folder, env } = parts;
  const ask = createAsk(windows, channels);
  return {
    theme,
    ...readLocale(env),
    hasDictionary: () => hasDictionary(join(folder('userData'), 'browser')),
    ...openWithDesktop(facts, desktop),
    ask: async (question) => (await ask(question)).button,
    power,
    displays: createDisplays(desktop, channels),
    notice,
    // Nobody would see it.
    ...(facts.display !== 'headless' && { tray: createTray(facts.appName, env) }),
    ...(desktop.shortcuts && { shortcuts: desktop.shortcuts }),
    clipboard: createClipboard(windows),
    ...createPickers({ ...parts, ask }),
  };
}
