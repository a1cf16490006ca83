import type { System } from '../../contract/system.ts';
import type { Windows } from '../../contract/windows.ts';

/** The browser lets only the page that has the focus reach the clipboard. */
export function createClipboard(windows: Windows): System['clipboard'] {
  const run = (script: string) => {
    const focused = windows.all().find(({ state }) => state.isFocused);
    if (!focused) throw new Error('the clipboard can be used only while a window of the app has the focus');
    return focused.page.run<string>(script, 'bridge');
  };
  return {
    readText: async () => run('navigator.clipboard.readText()'),
    async writeText(text) {
      await run(`navigator.clipboard.writeText(${JSON.stringify(text)})`);
    },
  };
}
