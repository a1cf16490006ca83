import { expect, test } from 'vitest';
import type { Session } from '../browser/devtools.ts';
import type { BrowserBounds } from '../browser/protocol.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';
import { createPageHandle } from '../pages/pageHandle.ts';
import type { SystemWindow } from '../x11/systemWindow.ts';
import { createAppWindow } from './appWindow.ts';

test('a window that shall be hidden, and shows for a moment while it opens, stays away and keeps its place', async () => {
  const done: string[] = [];
  let windowState: BrowserBounds['windowState'] = 'normal';
  const browser = {
    async send(method: string, { bounds }: { bounds?: BrowserBounds }) {
      if (bounds?.windowState) done.push((windowState = bounds.windowState));
      else if (bounds) done.push(Object.values(bounds).join(' '));
      else if (method === 'Target.activateTarget') done.push('active');
      return { windowId: 1, bounds: { windowState } };
    },
  } as unknown as Session;
  const session = { on() {}, tell() {} } as unknown as Session;
  const content = { x: 1520, y: 920, width: 56, height: 56 };
  const handle = createAppWindow(
    { title: '', content, frame: 'plain', isShown: false, page: { bridge: '' } },
    createPageHandle({ bridge: '' }, () => {}),
    { desktop: { canFloat: false, focus: { holder: async () => null, give: async () => {} } }, forget() {} },
  );
  const hear = (isVisible: boolean) => {
    const place = { x: 10, y: 10, width: 1050, height: 980 };
    const rest = { isFocused: false, isDark: false, isOnline: true, scale: 1 };
    handle.hear({ ...rest, isVisible, content: place, outer: place });
  };
  handle.attach({ id: 'page', session } as LiveTarget, browser, async () => null);
  hear(false);
  hear(true);
  await expect.poll(() => done).toEqual(['minimized']);
  hear(false);

  handle.window.show({ activate: false });
  await expect.poll(() => done).toEqual(['minimized', 'normal', '1520 920 56 56']);
});

test('a hidden window leaves the taskbar, and is back there once it shows', async () => {
  const asked: unknown[] = [];
  const properties = {
    askWindowManager: async (_id: number, _name: string, [change, state]: unknown[]) =>
      void asked.push([change, state]),
  };
  const browser = { send: async () => ({ windowId: 1, bounds: { windowState: 'normal' } }) };
  const handle = createAppWindow(
    { title: '', content: { width: 800, height: 600 }, page: { bridge: '' } },
    createPageHandle({ bridge: '' }, () => {}),
    { desktop: { canFloat: false, focus: { holder: async () => null, give: async () => {} } }, forget() {} },
  );
  const onDesktop = { id: 7, scale: 1, properties, onPlaced() {} } as unknown as SystemWindow;
  const session = { on() {}, tell() {} } as unknown as Session;
  handle.attach({ id: 'page', session } as LiveTarget, browser as unknown as Session, async () => onDesktop);
  handle.window.hide();
  await expect.poll(() => asked).toEqual([[1, '_NET_WM_STATE_SKIP_TASKBAR']]);
  handle.window.show();
  await expect.poll(() => asked.at(-1)).toEqual([0, '_NET_WM_STATE_SKIP_TASKBAR']);
});
