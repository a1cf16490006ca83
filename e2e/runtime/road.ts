import { resolve } from 'node:path';
import type { DesktopRuntime } from '../../src/desktop-runtime/contract/desktopRuntime.ts';
import type { Value } from '../../src/foundation/ports/value.ts';

const echoService = resolve('src/desktop-runtime/chromium/ports/testing/echoService.ts');

/** A host in small: a window, calls from its page, a port between the page and another process, and the end. */
export async function walkRoad(runtime: DesktopRuntime, bridge: string, tell: (line: Value) => void) {
  const { life, windows, channels, ports } = runtime;
  channels.serveNow('state', () => ({ isFresh: true, nothing: null }));
  channels.serve('greet', async ({ frame }, value) => ({ ...(value as object), isTop: frame.isTop }));

  await life.whenReady();
  const window = windows.open({
    title: 'Road',
    content: { width: 700, height: 500 },
    page: { bridge, args: ['--role=road'] },
  });
  window.on('closed', () => tell('closed'));
  life.onQuitBegan((hold) => {
    tell('quit began');
    hold(Promise.resolve().then(() => tell('held work done')));
  });
  life.onQuitSettled(() => tell('quit settled'));

  channels.onNote('tell', ({ page }, value) => {
    tell(value);
    if (value === 'listening') {
      const service = ports.startService(echoService, { name: 'echo', output: 'pipe' });
      const [forPage, forService] = ports.pair();
      channels.tell(page, 'port', null, [forPage]);
      service.post('hello', [forService]);
    }
    if (value === 'port closed') life.quit();
  });
  await window.page.load('https://app.tamb.invalid/index.html');
}
