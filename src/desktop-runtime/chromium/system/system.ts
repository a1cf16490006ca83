import type { Channels } from '../../contract/channels.ts';
import type { System, Theme } from '../../contract/system.ts';
import type { Windows } from '../../contract/windows.ts';
import { later } from '../later.ts';
import { createClipboard } from './clipboard.ts';
import { readLocale } from './locale.ts';
import { openWithDesktop } from './openWithDesktop.ts';
import { createAsk } from './question.ts';
import { createDisplays } from './screens.ts';

export interface SystemParts {
  theme: Theme;
  windows: Windows;
  channels: Channels;
  env: NodeJS.ProcessEnv;
}

export function createSystem({ theme, windows, channels, env }: SystemParts): System {
  return {
    theme,
    ...readLocale(env),
    ...openWithDesktop,
    ask: createAsk(windows, channels),
    // What nobody can tell counts as a user at work.
    power: {
      idleSeconds: () => 0,
      isLocked: () => false,
      isScreensaverOn: async () => false,
      on: () => () => {},
    },
    displays: createDisplays(channels),
    notice: { isSupported: () => false, make: () => later('System.notice') },
    // App windows have no menu bar.
    menu: { set: () => {} },
    clipboard: createClipboard(windows),
    pickFile: async () => later('System.pickFile'),
    pickTarget: async () => later('System.pickTarget'),
  };
}
