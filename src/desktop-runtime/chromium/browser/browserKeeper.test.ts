import { expect, test } from 'vitest';
import { createBrowserKeeper } from './browserKeeper.ts';
import { startBrowserProcess } from './browserProcess.ts';

test('a browser that dies is started again when it is needed, but not once the app quits', async () => {
  const keeper = createBrowserKeeper(() => startBrowserProcess('/bin/sh', ['-c', 'exit']));
  const dies = () => new Promise<void>((resolve) => keeper.onLost(resolve));
  for (const _ of [1, 2]) {
    const death = dies();
    await keeper.running();
    await death;
  }
  keeper.startNoMore();
  await expect(keeper.running()).rejects.toThrow();
});
