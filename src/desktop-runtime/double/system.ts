import { createEvents, createListeners } from '../../foundation/ports/listeners.ts';
import type { Facts } from '../contract/facts.ts';
import type { Display, Notice, NoticeOptions, PowerEvent, System, ThemeSource } from '../contract/system.ts';
import type { Rect } from '../contract/values.ts';
import type { Seen, SeenNotice, SeenTray } from './seen.ts';
import type { Later } from './turns.ts';
import type { World } from './world.ts';

export interface SystemControls {
  setDark(isDark: boolean): void;
  setDisplays(displays: Display[]): void;
  /** The screen locks, the machine sleeps, and so on. */
  power(what: PowerEvent): void;
  pressShortcut(keys: string): void;
}

export interface SystemParts {
  facts: Facts;
  world: World;
  seen: Seen;
  later: Later;
}

export function createSystem(parts: SystemParts): { system: System; controls: SystemControls } {
  const { facts, world, seen, later } = parts;
  const themeChanged = createListeners();
  const displaysChanged = createListeners();
  const powerEvents = createEvents<PowerEvent>();
  const shortcuts = new Map<string, () => void>();
  let theme = { source: 'system' as ThemeSource, isSystemDark: false };
  let isLocked = false;

  const isDark = () => (theme.source === 'system' ? theme.isSystemDark : theme.source === 'dark');
  const changeTheme = (change: Partial<typeof theme>) => {
    const before = [theme.source, isDark()].join();
    theme = { ...theme, ...change };
    if ([theme.source, isDark()].join() !== before) themeChanged.tell();
  };
  const primary = () => world.displays.find(({ isPrimary }) => isPrimary) ?? world.displays[0]!;

  const system: System = {
    theme: {
      get source() {
        return theme.source;
      },
      set source(source) {
        changeTheme({ source });
      },
      isDark,
      onChanged: themeChanged.add,
    },
    languages: () => world.languages,
    hasDictionary: () => true,
    region: () => world.region,
    power: {
      idleSeconds: () => world.idleSeconds,
      isLocked: () => isLocked,
      isScreensaverOn: async () => world.isScreensaverOn,
      on: powerEvents.on,
    },
    displays: {
      all: () => world.displays,
      primary,
      near: (rect) =>
        world.displays.reduce(
          (best, next) => (overlap(next.area, rect) > overlap(best.area, rect) ? next : best),
          primary(),
        ),
      cursor: () => world.cursor,
      onChanged: displaysChanged.add,
    },
    notice: { isSupported: () => true, make: (options) => makeNotice(options, seen, later) },
    tray: {
      open(picture) {
        const tray: SeenTray = { picture, menu: [], isOpen: true };
        seen.trays.push(tray);
        return {
          get isShown() {
            return tray.isOpen && world.hasPanel;
          },
          show: (next) => void (tray.picture = next),
          setMenu: (items) => void (tray.menu = [...items]),
          close: () => void (tray.isOpen = false),
        };
      },
    },
    menu: { set: (items) => void (seen.menu = items) },
    clipboard: {
      readText: async () => world.clipboard,
      writeText: async (text) => void (world.clipboard = text),
    },
    hasHandlerFor: async (url) => /^(?:https?|mailto):/.test(url),
    openUrl: async (url) => void seen.openedUrls.push(url),
    async openFile(path) {
      seen.openedFiles.push(path);
      return '';
    },
    ask: async (question) => world.answer(question),
    pickFile: async (options) => world.pickFile(options),
    pickTarget: async (options) => world.pickTarget(options),
  };
  if (facts.platform !== 'linux' || facts.display === 'x11')
    system.shortcuts = {
      async take(keys, fn) {
        const isFree = !world.takenKeys.includes(keys);
        if (isFree) shortcuts.set(keys, fn);
        return isFree;
      },
      drop: (keys) => void shortcuts.delete(keys),
    };

  return {
    system,
    controls: {
      setDark: (isSystemDark) => later(() => changeTheme({ isSystemDark })),
      setDisplays: (displays) =>
        later(() => {
          world.displays = displays;
          displaysChanged.tell();
        }),
      power: (what) =>
        later(() => {
          if (what === 'lock' || what === 'unlock') isLocked = what === 'lock';
          powerEvents.tell(what);
        }),
      pressShortcut: (keys) => later(() => shortcuts.get(keys)?.()),
    },
  };
}

function makeNotice(options: NoticeOptions, seen: Seen, later: Later): Notice {
  const events = createEvents<'click' | 'close'>();
  const close = () =>
    later(() => {
      if (!notice.isOpen) return;
      notice.isOpen = false;
      events.tell('close');
    });
  const notice: SeenNotice = {
    options,
    isOpen: false,
    click: () => later(() => events.tell('click')),
    dismiss: close,
  };
  return {
    on: events.on,
    once: events.once,
    show() {
      notice.isOpen = true;
      seen.notices.push(notice);
    },
    close,
  };
}

function overlap(a: Rect, b: Rect): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  return Math.max(0, width) * Math.max(0, height);
}
