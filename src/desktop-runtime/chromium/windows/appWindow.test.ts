import { expect, onTestFinished, test, vi } from 'vitest';
import type { WindowOptions } from '../../contract/windows.ts';
import type { Session } from '../browser/devtools.ts';
import type { BrowserBounds } from '../browser/protocol.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';
import { createPageHandle } from '../pages/pageHandle.ts';
import type { SystemWindow } from '../x11/systemWindow.ts';
import { createAppWindow, type WindowHandle } from './appWindow.ts';

const makeWindow = (options: Partial<WindowOptions>) =>
  createAppWindow(
    { title: '', content: { width: 800, height: 600 }, page: { bridge: '' }, ...options },
    createPageHandle({ bridge: '' }, () => {}),
    { desktop: { canFloat: false, focus: { holder: async () => null, give: async () => {} } }, forget() {} },
  );

const sessionWith = (own: object = {}) =>
  ({ on() {}, tell() {}, send: async () => {}, ...own }) as unknown as Session;

/** A browser with one window, and what it was asked to do with that. */
function browserOfOne() {
  const done: string[] = [];
  const own: BrowserBounds = { windowState: 'normal' };
  const browser = {
    async send(_method: string, { bounds }: { bounds?: BrowserBounds }) {
      if (bounds?.windowState) done.push((own.windowState = bounds.windowState));
      else if (bounds) done.push(Object.values(bounds).join(' '));
      return { windowId: 1, bounds: { ...own } };
    },
  } as unknown as Session;
  const send = async (method: string) => method === 'Page.bringToFront' && done.push('active');
  return { done, own, browser, send };
}

const hearFrom = (handle: WindowHandle) => (isVisible: boolean) => {
  const place = { x: 10, y: 10, width: 1050, height: 980 };
  const rest = { isFocused: false, isDark: false, isOnline: true, scale: 1 };
  handle.hear({ ...rest, isVisible, content: place, outer: place });
};

test('a window opened hidden stays hidden even if it shows for a moment, and keeps its place', async () => {
  const { done, browser, send } = browserOfOne();
  const session = sessionWith({ send });
  const content = { x: 1520, y: 920, width: 56, height: 56 };
  const handle = makeWindow({ content, frame: 'plain', isShown: false });
  const hear = hearFrom(handle);
  handle.attach({ id: 'page', session } as LiveTarget, browser, async () => null);
  hear(false);
  hear(true);
  await expect.poll(() => done).toEqual(['minimized']);
  hear(false);

  handle.window.show({ activate: false });
  await expect.poll(() => done).toEqual(['minimized', 'normal', '1520 920 56 56']);
});

test('a hidden window is minimized even on Plasma, which minimizes only windows that take input', async () => {
  let takesInput = 0;
  const own: BrowserBounds = { windowState: 'normal' };
  const send = async (_method: string, { bounds }: { bounds?: BrowserBounds }) => {
    if (takesInput) Object.assign(own, bounds);
    return { windowId: 1, bounds: { ...own } };
  };
  const properties = {
    askWindowManager: async () => {},
    read: async () => [],
    readText: async () => '',
    writeText: async () => {},
    write: async (_id: number, _name: string, _type: string, hints: number[]) =>
      void (takesInput = hints[1]!),
  };
  const onDesktop = { id: 7, scale: 1, properties, onPlaced() {}, onFocused() {} } as unknown as SystemWindow;
  const session = sessionWith();
  const handle = makeWindow({ isShown: false });
  handle.attach({ id: 'page', session } as LiveTarget, { send } as unknown as Session, async () => onDesktop);
  await expect.poll(() => own.windowState).toBe('minimized');
});

test('a hidden window leaves the taskbar and the switcher, and is back there once it shows', async () => {
  const left = new Set<unknown>();
  let isMinimized = false;
  const properties = {
    async askWindowManager(_id: number, name: string, [change, state]: unknown[]) {
      // GNOME minimizes only what is on its lists.
      if (name === 'WM_CHANGE_STATE') isMinimized = left.size === 0;
      else if (change === 1) left.add(state);
      else left.delete(state);
    },
    read: async () => [],
    lists: async (_id: number, name: string) => name === '_NET_SUPPORTED',
  };
  const browser = { send: async () => ({ windowId: 1, bounds: { windowState: 'normal' } }) };
  const handle = makeWindow({});
  const connection = { root: 1 };
  const onDesktop = {
    id: 7,
    scale: 1,
    connection,
    properties,
    onPlaced() {},
    onFocused() {},
  } as unknown as SystemWindow;
  const session = sessionWith();
  handle.attach({ id: 'page', session } as LiveTarget, browser as unknown as Session, async () => onDesktop);
  handle.window.hide();
  await expect
    .poll(() => [...left])
    .toEqual(['_NET_WM_STATE_SKIP_TASKBAR', '_KDE_NET_WM_STATE_SKIP_SWITCHER']);
  expect(isMinimized).toBe(true);
  handle.window.show();
  await expect.poll(() => left.size).toBe(0);
});

test('closing a minimized window can hide it, although the browser brings it forward to ask', async () => {
  const { done, own, browser, send } = browserOfOne();
  const askToClose = Promise.withResolvers<(dialog: { type: string }) => void>();
  const session = sessionWith({
    send,
    on: (name: string, fn: () => void) => name === 'Page.javascriptDialogOpening' && askToClose.resolve(fn),
    tell: (name: string, { accept }: { accept?: boolean }) =>
      name === 'Page.handleJavaScriptDialog' && done.push(`accept ${accept}`),
  });
  const handle = makeWindow({});
  const hear = hearFrom(handle);
  handle.window.onCloseAsked(({ refuse }) => {
    refuse();
    handle.window.hide();
  });
  handle.attach({ id: 'page', session } as LiveTarget, browser, async () => null);
  hear(true);
  handle.window.minimize();
  await expect.poll(() => handle.window.state.isMinimized).toBe(true);
  hear(false);
  done.length = 0;

  const dialog = await askToClose.promise;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  dialog({ type: 'beforeunload' });
  await expect.poll(() => handle.window.state.isShown).toBe(false);
  // An answer before the window is visible would leave it dark.
  expect(done).toEqual([]);
  own.windowState = 'normal';
  vi.advanceTimersByTime(250);
  await expect.poll(() => done).toEqual(['accept false']);
  hear(true);
  await expect.poll(() => done).toEqual(['accept false', 'minimized']);
  expect(handle.window.state.isShown).toBe(false);
});

test('a restored window gets the focus, unless the user has moved on by then', async () => {
  const { done, browser, send } = browserOfOne();
  const heard = Promise.withResolvers<(isOn: boolean) => void>();
  const properties = { askWindowManager: async () => {}, read: async () => [], lists: async () => false };
  const onDesktop = { id: 7, scale: 1, properties, onPlaced() {}, onFocused: heard.resolve };
  const handle = makeWindow({});
  const target = { id: 'page', session: sessionWith({ send }) } as LiveTarget;
  handle.attach(target, browser, async () => onDesktop as unknown as SystemWindow);
  handle.window.minimize();
  await expect.poll(() => handle.window.state.isMinimized).toBe(true);
  done.length = 0;
  const focus = await heard.promise;
  for (const isOn of [true, false]) focus(isOn);
  handle.window.restore();
  await expect.poll(() => done).toEqual(['normal']);
  focus(true);
  await expect.poll(() => done).toEqual(['normal', 'active']);
});
