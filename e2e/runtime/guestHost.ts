import { resolve } from 'node:path';
import { createChromiumRuntime } from '../../src/desktop-runtime/chromium/chromiumRuntime.ts';
import { startGuests } from '../../src/main-app/guests/startGuests.ts';
import { appContentPolicy } from '../../src/main-core/windows/contentPolicy.ts';
import { guardTambMainWindowNavigation } from '../../src/main-core/windows/navigationGuard.ts';
import { testFacts } from './facts.ts';
import bridge from './guestBridge.ts?script';

/** The app's own rules for guests, around an empty page. It prints each address that would open outside. */
const [primaryUrl = '', forkBaseUrl = '', siteOrigin = ''] = testFacts.argv;
const tell = (line: unknown) => console.log(JSON.stringify(line));
const runtime = createChromiumRuntime(testFacts, {
  pagesFolder: resolve('e2e/runtime/pages'),
  contentPolicy: (socketOrigin) =>
    appContentPolicy({ socketOrigin, localPicturesOrigin: null, isPackaged: false }),
});
const { life, windows, channels, schemes } = runtime;
schemes.register([{ name: 'tamb-avatar' }, { name: 'tamb-canvas' }]);
schemes.serve('tamb-avatar', async ({ url }) => Response.redirect(new URL(url).searchParams.get('to')!));
schemes.serve('tamb-canvas', async () => {
  tell('canvas served');
  return new Response('');
});
await life.whenReady();

const guests = startGuests({
  runtime,
  telemetry: { record() {} },
  assertTrustedRequester() {},
  openOutside: async (opened) => tell({ opened }),
  localSitesOrigin: siteOrigin,
});
const signIn = () =>
  guests.configureBoxVncSession({
    baseUrl: primaryUrl,
    vncProxy: { primaryUrl, forkBaseUrl, networkToken: '' },
  });
signIn();
channels.serve('change-account', async () => {
  guests.noteAccountDeparted();
  signIn();
  return null;
});

const { page } = windows.open({
  title: 'Guests',
  content: { width: 800, height: 600 },
  page: { bridge, mayEmbedGuests: true },
});
guardTambMainWindowNavigation(page, (opened) => tell({ opened }));
await page.load('https://app.tamb.invalid/guests.html');
tell('loaded');
// A test that has crashed leaves nothing behind.
process.stdin.resume().on('close', () => process.exit());
