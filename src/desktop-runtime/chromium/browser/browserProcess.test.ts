import { expect, test } from 'vitest';
import { startBrowserProcess } from './browserProcess.ts';

test('a browser that ends at once says why', async () => {
  const script = `echo 'a line of its starter
[26:26:1229/0614.39:ERROR:content/zygote_linux.cc:130] No usable sandbox! Install one.
and a stack' >&2; exit 1`;
  const browser = await startBrowserProcess('/bin/sh', ['-c', script]);
  await browser.ended;
  expect(browser.lastError()).toBe('No usable sandbox! Install one.');
});
