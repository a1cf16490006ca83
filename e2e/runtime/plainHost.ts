import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as sleep } from 'node:timers/promises';
import { createChromiumRuntime } from '../../src/desktop-runtime/chromium/chromiumRuntime.ts';
import bridge from './bridge.ts?script';
import { testFacts } from './facts.ts';

/** A host with one window, which brings its page back whenever that dies. */
const tell = (line: unknown) => console.log(JSON.stringify(line));
const { life, windows, channels, schemes, gate } = createChromiumRuntime(testFacts, {
  pagesFolder: resolve('e2e/runtime/pages'),
});
schemes.register([{ name: 'tamb-media', isFetchable: true, isStreamed: true }, { name: 'tamb-canvas' }]);
const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="7" height="7"/>';
const picture = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64');
const film = new Uint8Array(20 * 1024 * 1024);
schemes.serve('tamb-media', async ({ url }) =>
  url.endsWith('film')
    ? new Response(film, { headers: { 'content-length': String(film.length) } })
    : url.endsWith('drawing')
      ? new Response(drawing, { headers: { 'content-type': 'image/svg+xml' } })
      : new Response(picture, { headers: { 'content-type': 'image/gif' } }),
);
const probe = readFileSync(resolve('e2e/runtime/pages/probe.js'), 'utf8');
schemes.serve(
  'tamb-canvas',
  async () => new Response(`<script>${probe}</script>`, { headers: { 'content-type': 'text/html' } }),
);

/** Each closes at another moment of its page's load. */
async function openBriefly() {
  for (let delay = 0; delay < 300; delay += 30) {
    const brief = windows.open({ title: 'Brief', content: { width: 300, height: 200 }, page: {} });
    const closed = new Promise<void>((resolve) => void brief.on('closed', resolve));
    brief.page.load('https://app.tamb.invalid/form.html').catch(() => {});
    await sleep(delay);
    brief.destroy();
    await closed;
  }
}

if (process.env.OPEN_SITE) gate.lease(process.env.OPEN_SITE);
channels.serveNow('state', () => 'secret');
channels.serve('echo', async (_, value) => value);
channels.onNote('tell', (_, line) => {
  if (line === 'quit') life.quit();
  else if (line === 'brief windows') void openBriefly().then(() => tell('brief windows closed'));
  else if (line === 'next window') {
    const next = windows.all().find(({ state }) => !state.isFocused);
    if (next) next.focus();
    else windows.open({ title: 'Other', content: { width: 300, height: 200 }, page: {} });
  } else tell(line);
});
await life.whenReady();
const window = windows.open({ title: 'Plain', content: { width: 700, height: 500 }, page: { bridge } });
let hasRefused = false;
window.onCloseAsked((ask) => {
  tell('close asked');
  if (!hasRefused) ask.refuse();
  hasRefused = true;
});
window.on('closed', () => tell('closed'));
channels.serve('isFocused', async () => window.state.isFocused);
const { page } = window;
page.onLoaded(() => tell('loaded'));
page.onProcessGone((reason) => {
  tell(reason);
  page.reload();
});
await page.load(`https://app.tamb.invalid/${testFacts.argv[0] ?? 'form.html'}`);

const orders = createInterface({ input: process.stdin });
orders.on('line', (line) => {
  const { run, script } = JSON.parse(line) as { run: number; script: string };
  void page.run(script, 'page').then((result) => tell({ run, result }));
});
// A test that has crashed leaves nothing behind.
orders.on('close', () => process.exit());
