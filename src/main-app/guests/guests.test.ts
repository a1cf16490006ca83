import { expect, test, vi } from 'vitest';
import type { AttachedGuest, GuestPartition } from '../../contracts/bridges/guestLine.ts';
import { GUEST_REQUEST_CHANNEL } from '../../contracts/bridges/pageChannels.ts';
import type { Guest } from '../../desktop-runtime/contract/guests.ts';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { frameAllow } from '../../foundation/frameAllow.ts';
import type { Value } from '../../foundation/ports/value.ts';
import { startGuests } from './startGuests.ts';

const BOX = 'https://box.example/vnc.html';

function open() {
  const double = createRuntimeDouble();
  const { runtime } = double;
  const opened: string[] = [];
  const recorded: unknown[][] = [];
  const guests = startGuests({
    runtime,
    assertTrustedRequester() {},
    openOutside: async (url) => void opened.push(url),
    telemetry: { record: (...entry) => void recorded.push(entry) },
    localSitesOrigin: null,
  });
  const vncProxy = { primaryUrl: BOX, forkBaseUrl: '', networkToken: '' };
  guests.configureBoxVncSession({ baseUrl: 'https://gateway.example', vncProxy });
  const attached: Guest[] = [];
  runtime.guests.onAttached((guest) => attached.push(guest));
  const openWindow = () => {
    const content = { width: 800, height: 600 };
    const { page } = runtime.windows.open({ title: 'Main', content, page: { mayEmbedGuests: true } });
    return (request: Value) => double.page(page).bridge().call(GUEST_REQUEST_CHANNEL, request);
  };
  const ask = openWindow();
  const attach = async (url: string, partition: GuestPartition) => {
    const frame = (await ask({ kind: 'attach', url, partition })) as AttachedGuest | null;
    return frame && { ...frame, ...double.guest(attached.at(-1)!) };
  };
  return { ...double, guests, opened, recorded, ask, attach, openWindow };
}

test('a published app stays on its site, and opens one outside link for each gesture', async () => {
  const { attach, opened } = open();
  const guest = (await attach('https://site.example/', 'browsing'))!;
  expect(guest.allow).toBe(frameAllow('fullscreen *', 'clipboard-write *'));
  expect(guest.follow('https://site.example/')).toBe(true);
  expect(guest.follow('https://site.example/next')).toBe(true);
  expect(guest.follow('https://other.example/', { isRedirect: true })).toBe(false);

  const click = () => guest.input({ kind: 'pointer', phase: 'up', button: 0, at: { x: 1, y: 1 } });
  click();
  guest.openWindow('https://other.example/1');
  guest.openWindow('https://other.example/2');
  click();
  guest.openWindow('steam://run/1');
  expect(opened).toEqual(['https://other.example/1']);
});

test('when a file of the remote desktop fails to load, only its kind is recorded', async () => {
  const { attach, guest, recorded, runtime } = open();
  const notes: ((asset: Value) => void)[] = [];
  runtime.guests.onAttached((one) =>
    notes.push((asset) => guest(one).bridge.note('tamb:vnc-asset-fail', asset)),
  );
  await attach(BOX, 'locked-down');
  for (const asset of ['script', 'sk-secret', null]) notes[0]!(asset);
  expect(recorded).toEqual([['tamb.vnc_asset_fail', 'warn', { asset: 'script' }]]);
});

test('a page of the box gets no permission, and looks like an ordinary browser to sites', async () => {
  const { attach, partition } = open();
  expect((await attach(BOX, 'locked-down'))?.allow).toBe(frameAllow());
  expect(partition('locked-down').browserName('Mozilla/5.0 orvo-bot/1.0 HeadlessChrome/156.0')).toBe(
    'Mozilla/5.0 Chrome/156.0',
  );
});

test('only a desktop that the user controls reaches the clipboard, whatever its process asks', async () => {
  const { attach, ask, runtime } = open();
  vi.spyOn(runtime.system.clipboard, 'readText').mockResolvedValue('mine');
  const reads = async (url: string, partition: GuestPartition, ...flags: [string, boolean][]) => {
    const { id, bridge } = (await attach(url, partition))!;
    for (const [name, value] of flags) await ask({ kind: 'send', id, channel: `tamb:vnc-${name}`, value });
    return bridge.call('tamb:vnc-clipboard-read', null).catch(() => null);
  };
  expect(await reads(BOX, 'locked-down', ['interactive', true])).toBe('mine');
  expect(await reads(BOX, 'locked-down', ['input', true])).toBeNull();
  expect(await reads(BOX, 'locked-down', ['interactive', true], ['input', false])).toBeNull();
  expect(await reads('https://site.example/', 'browsing', ['interactive', true])).toBeNull();
});

test('only its own window controls a guest, and no box opens for an account that has left', async () => {
  const { attach, openWindow, guests } = open();
  const { id } = (await attach(BOX, 'locked-down'))!;
  await expect(openWindow()({ kind: 'run', id, script: '1' })).rejects.toThrow('the guest is gone');
  guests.noteAccountDeparted();
  expect(await attach(BOX, 'locked-down')).toBeNull();
});
