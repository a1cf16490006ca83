import type { Picture } from '../../../desktop-runtime/contract/pictures.ts';
import type { MenuItem } from '../../../desktop-runtime/contract/system.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { messages } from './messages.ts';
import type { BotAvatar, TrayBot } from './trayBots.ts';

export type TrayGlyph = { kind: 'bot'; avatar: BotAvatar } | { kind: 'working' };

export type TrayMenuItem =
  | { kind: 'heading'; label: string }
  | { kind: 'bot'; label: string; glyph: TrayGlyph; agentId: string; slot: number }
  | { kind: 'separator' | 'open-app' | 'settings' | 'quit' };

/** Each Bot's shortcut ends in a single digit. */
const MOST_BOTS = 9;

/** Bots that wait for the user come first, then those that were active last. */
export function trayMenuOf(bots: readonly TrayBot[], texts: Pick<Texts, 'say'>): TrayMenuItem[] {
  const listed = [...bots.filter(({ isWaiting }) => isWaiting), ...bots.filter(({ isWaiting }) => !isWaiting)]
    .slice(0, MOST_BOTS)
    .map((bot, index): [TrayBot, TrayMenuItem] => [
      bot,
      {
        kind: 'bot',
        label: bot.name || texts.say(messages.yourBot),
        glyph: bot.isRunning && !bot.isWaiting ? { kind: 'working' } : { kind: 'bot', avatar: bot.avatar },
        agentId: bot.id,
        slot: index + 1,
      },
    ]);
  const group = (heading: string, isWaiting: boolean): TrayMenuItem[] => {
    const items = listed.flatMap(([bot, item]) => (bot.isWaiting === isWaiting ? item : []));
    return items.length > 0 ? [{ kind: 'heading', label: heading }, ...items] : [];
  };
  const ofBots = [...group(texts.say(messages.waiting), true), ...group(texts.say(messages.bots), false)];
  return [
    ...ofBots,
    ...(ofBots.length > 0 ? [{ kind: 'separator' } as const] : []),
    { kind: 'open-app' },
    { kind: 'settings' },
    { kind: 'separator' },
    { kind: 'quit' },
  ];
}

export interface TrayMenuParts {
  appName: string;
  texts: Pick<Texts, 'say'>;
  working: Picture;
  imageOf(avatar: BotAvatar): Picture;
  openAgent(agentId: string): void;
  showApp(): void;
  openSettings(): void;
  quit(): void;
}

export function createTrayItemBuilder(parts: TrayMenuParts): (item: TrayMenuItem) => MenuItem {
  const { appName, texts, working, imageOf, openAgent, showApp, openSettings, quit } = parts;
  return (item) => {
    switch (item.kind) {
      case 'heading':
        return { label: item.label, isEnabled: false };
      case 'separator':
        return 'line';
      case 'bot':
        return {
          label: item.label,
          picture: item.glyph.kind === 'bot' ? imageOf(item.glyph.avatar) : working,
          keys: `CommandOrControl+Shift+${item.slot}`,
          onChosen: () => openAgent(item.agentId),
        };
      case 'open-app':
        return { label: texts.say(messages.openApp, { 0: appName }), onChosen: showApp };
      case 'settings':
        return {
          label: texts.say(messages.settings),
          keys: 'CmdOrCtrl+,',
          onChosen() {
            showApp();
            openSettings();
          },
        };
      case 'quit':
        return { label: texts.say(messages.quit, { 0: appName }), onChosen: quit };
    }
  };
}
