import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { Locator } from 'playwright-core';
import type { Point } from '../../src/desktop-runtime/contract/values.ts';
import type { App } from './app.ts';

/**
 * Keyboard and mouse by way of the display. A driver's input goes straight to the page, so the browser itself doesn't
 * get it.
 */
export function realInput(app: App) {
  const run = async (program: string, ...args: string[]) => {
    const env = { ...process.env, ...app.installation.desktop };
    return (await promisify(execFile)(program, args, { env })).stdout.trim();
  };
  /** To a point of the screen. */
  const move = ({ x, y }: Point) => run('xdotool', 'mousemove', String(x), String(y));
  /** Oldest first. */
  const listed = async () => (await run('xprop', '-root', '_NET_CLIENT_LIST')).split(/# |, /).slice(1);
  return {
    move,
    useLayout: (layout: string) => run('setxkbmap', layout),
    /** Chords such as "ctrl+shift+F3". A number is a key's place on the keyboard, whatever the layout writes there. */
    press: (...chords: string[]) => run('xdotool', 'key', '--delay', '4', ...chords),
    /**
     * Presses the chord in the front window, which must have this title, even when another window is just coming up.
     */
    async pressIn(title: string, chord: string) {
      const window = await run('xdotool', 'getactivewindow');
      if ((await run('xdotool', 'getwindowname', window)) !== title)
        throw new Error(`The window “${title}” isn’t in front.`);
      await run('xdotool', 'windowactivate', '--sync', window, 'key', '--delay', '4', chord);
    },
    async click(target: Locator, button: 'left' | 'right') {
      const { x, y, width, height } = (await target.boundingBox())!;
      const point = [x + Math.min(width / 2, 20), y + height / 2].map((length) => String(Math.round(length)));
      const window = await run('xdotool', 'getactivewindow');
      await run('xdotool', 'mousemove', '--window', window, ...point, 'click', button === 'left' ? '1' : '3');
    },
    /** Between two points of the screen. */
    async drag(from: Point, to: Point) {
      await move(from);
      await run('xdotool', 'mousedown', '1');
      for (const share of [0.2, 0.5, 0.8, 1])
        await move({
          x: Math.round(from.x + (to.x - from.x) * share),
          y: Math.round(from.y + (to.y - from.y) * share),
        });
      await run('xdotool', 'mouseup', '1');
    },
    /** Takes the large screen of 1600 by 1000 away, and leaves one of 1024 by 768. */
    async loseLargeScreen() {
      const timings = '50 1024 1048 1072 1096 768 771 775 800';
      await run('xrandr', '--newmode', 'small', ...timings.split(' '));
      await run('xrandr', '--addmode', 'screen', 'small');
      await run('xrandr', '--output', 'screen', '--mode', 'small');
    },
    regainLargeScreen: () => run('xrandr', '--output', 'screen', '--mode', '1600x1000'),
    activeWindow: () => run('xdotool', 'getactivewindow'),
    activeWindowTitle: () => run('xdotool', 'getactivewindow', 'getwindowname'),
    /** For what the app does only under a window manager of this name. The name stays until the display is gone. */
    async renameWindowManager(name: string) {
      const manager = (await run('xprop', '-root', '_NET_SUPPORTING_WM_CHECK')).split('# ')[1]!;
      await run('xprop', '-id', manager, '-f', '_NET_WM_NAME', '8u', '-set', '_NET_WM_NAME', name);
    },
    /** A window that opened by itself may be in front. */
    async pressInOldest(chord: string) {
      const oldest = (await listed())[0]!;
      await run('xdotool', 'windowactivate', '--sync', oldest, 'key', '--delay', '4', chord);
    },
    async newestWindowType() {
      const newest = (await listed()).at(-1)!;
      return (await run('xprop', '-id', newest, '_NET_WM_WINDOW_TYPE')).split('_TYPE_')[1];
    },
    isInSight: async (window: string) => (await run('xwininfo', '-id', window)).includes('IsViewable'),
    /** The browser's menus and bubbles are windows too. */
    shownWindows: async () =>
      (await run('xdotool', 'search', '--onlyvisible', '--maxdepth', '1', '--name', '')).split('\n'),
    describeActiveWindow: async () =>
      run(
        'xprop',
        '-id',
        await run('xdotool', 'getactivewindow'),
        '-f',
        '_NET_WM_ICON',
        '32c',
        ' = $0 wide\n',
        'WM_CLASS',
        '_NET_WM_ICON',
      ),
  };
}
