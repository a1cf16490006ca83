import { expect, test } from 'vitest';
import type { SystemWindow } from './systemWindow.ts';
import { keepAddressOffTitle } from './windowTitle.ts';

test('a window shows the app’s name until its page has a title', async () => {
  const texts: Record<string, string> = {
    WM_CLASS: 'app.tamb.invalid__w_1\0Orvo Bot\0',
    _NET_WM_NAME: 'app.tamb.invalid_/w/1',
  };
  let tell = () => {};
  const properties = {
    readText: async (_id: number, name: string) => texts[name],
    writeText: async (_id: number, name: string, text: string) => void (texts[name] = text),
    onChanged: (_id: number, _name: string, fn: () => void) => ((tell = fn), () => {}),
  };
  await keepAddressOffTitle({ id: 7, properties } as unknown as SystemWindow);
  expect(texts['_NET_WM_NAME']).toBe('Orvo Bot');
  for (const [title, shown] of [
    ['app.tamb.invalid/main/index.html', 'Orvo Bot'],
    ['Print fair plan', 'Print fair plan'],
  ] as const) {
    texts['_NET_WM_NAME'] = title;
    tell();
    await expect.poll(() => texts['_NET_WM_NAME']).toBe(shown);
  }
});
