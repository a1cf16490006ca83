import type { System } from '../../contract/system.ts';
import type { Windows } from '../../contract/windows.ts';

/**
 * The browser lets only the page that has the focus reach the clipboard. So all in sight are asked: while the focus lies
 * in a frame, as in the screen of a Bot's computer, a window's state tells up to a second late that the user is back.
 */
export function createClipboard(windows: Windows): System['clipboard'] {
  const run = async (script: string) => {
    const inSight = windows.all().filter(({ state, page }) => state.isShown && !page.hasCrashed);
    try {
      return await Promise.any(inSight.map(({ page }) => page.run<string>(script, 'bridge')));
    } catch (cause) {
      throw new Error('the clipboard can be used only while a window of the app has the focus', { cause });
    }
  };
  return {
    readText: () => run('navigator.clipboard.readText()'),
    async writeText(text) {
      await run(`navigator.clipboard.writeText(${JSON.stringify(text)})`);
    },
  };
}
