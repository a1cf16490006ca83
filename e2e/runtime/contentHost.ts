import { resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { createChromiumRuntime } from '../../src/desktop-runtime/chromium/chromiumRuntime.ts';
import { realClock } from '../../src/foundation/clock.ts';
import { createFramesArea } from '../../src/main-app/frames/area.ts';
import { registerAppSchemes } from '../../src/main-core/windows/appSchemes.ts';
import { appContentPolicy } from '../../src/main-core/windows/contentPolicy.ts';
import { guardTambMainWindowNavigation } from '../../src/main-core/windows/navigationGuard.ts';
import { testFacts } from './facts.ts';
import bridge from './contentBridge.ts?script';

/** The app's own rules for content that isn't ours, around an empty page. */
const tell = (line: unknown) => console.log(JSON.stringify(line));
const runtime = createChromiumRuntime(testFacts, {
  pagesFolder: resolve('e2e/runtime/pages'),
  contentPolicy: (socketOrigin) =>
    appContentPolicy({ socketOrigin, localPicturesOrigin: null, isPackaged: false }),
});
const { life, windows, channels, schemes } = runtime;
registerAppSchemes(schemes);
const { handlers } = createFramesArea({
  core: { runtime, clock: realClock },
  gates: { checkFeatureGate: () => true },
});
// Another area serves the app's canvases. Here they have no policy of their own.
schemes.serve(
  'tamb-canvas',
  async () => new Response(testFacts.argv[0], { headers: { 'content-type': 'text/html' } }),
);
await life.whenReady();

const { page } = windows.open({ title: 'Content', content: { width: 800, height: 600 }, page: { bridge } });
guardTambMainWindowNavigation(page, (opened) => tell({ opened }));
const [{ stageMcpAppDocument, stageVisualizationDocument }] = handlers as unknown as [
  Record<string, (document: unknown) => Promise<never>>,
];
channels.serve('stage-app', async (_, document) => stageMcpAppDocument!(document));
channels.serve('stage-visualization', async (_, document) => stageVisualizationDocument!(document));
channels.serve('processes', async () =>
  (await life.processes()).map(({ pid, frameUrls }) => ({ pid, frameUrls })),
);
channels.onNote('end', (_, url) =>
  page
    .contentFrames()
    .find((frame) => frame.url === url)
    ?.end(),
);
await page.load('https://app.tamb.invalid/guests.html');
page.onContentLost(tell);
tell('loaded');
const orders = createInterface({ input: process.stdin });
orders.on('line', (line) => {
  const { run, script } = JSON.parse(line) as { run: number; script: string };
  void page.run(script, 'page').then((result) => tell({ run, result }));
});
// A test that has crashed leaves nothing behind.
orders.on('close', () => process.exit());
