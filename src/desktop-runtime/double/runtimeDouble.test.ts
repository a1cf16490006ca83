import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import type { Value } from '../../foundation/ports/value.ts';
import type { WindowOptions } from '../contract/windows.ts';
import { createRuntimeDouble } from './runtimeDouble.ts';

const windowOptions: WindowOptions = {
  title: 'Chats',
  content: { width: 800, height: 600 },
  page: { args: ['--role=main'], mayEmbedGuests: true },
};

test('a window runs its commands in order, and its state changes only with their events', async () => {
  const { runtime, settled } = createRuntimeDouble();
  const window = runtime.windows.open(windowOptions);
  const heard: string[] = [];
  for (const what of ['shown', 'focused', 'blurred', 'maximized', 'resized', 'unmaximized'] as const)
    window.on(what, () => heard.push(what));
  window.maximize();
  window.unmaximize();
  expect(window.state).toMatchObject({ isShown: false, isMaximized: false });
  await settled();
  const full = ['maximized', 'resized', 'unmaximized', 'resized'];
  expect(heard).toEqual(['shown', 'focused', ...full]);
  expect(window.state.outer).toEqual(window.state.normal);

  runtime.windows.open(windowOptions);
  await settled();
  expect([heard.at(-1), window.state.isFocused]).toEqual(['blurred', false]);
});

test('a close can be refused, and a closed window sends no more events', async () => {
  const { runtime, page, settled } = createRuntimeDouble();
  const window = runtime.windows.open(windowOptions);
  const events: string[] = [];
  const refuse = window.onCloseAsked((ask) => ask.refuse());
  window.on('closed', () => events.push('closed'));
  window.on('moved', () => events.push('moved'));
  window.page.onLoaded(() => events.push('loaded'));
  runtime.life.onLastWindowClosed(() => events.push('last'));
  window.close();
  await settled();
  expect(window.isGone).toBe(false);

  refuse();
  page(window.page).answerScripts(() => new Promise(() => {}));
  const script = expect(window.page.run('forever()', 'page')).rejects.toThrow('gone');
  window.destroy();
  const load = expect(window.page.load('https://late.example')).rejects.toThrow();
  window.setContent({ x: 1, y: 1, width: 9, height: 9 });
  await Promise.all([script, load, settled()]);
  runtime.channels.tell(window.page, 'news', 'late');
  await settled();
  expect(events).toEqual(['closed', 'last']);
  expect(page(window.page).told).toEqual([]);
});

test('pages call the host, which sees the caller and a copy of the plain data', async () => {
  const { runtime, page } = createRuntimeDouble();
  const window = runtime.windows.open(windowOptions);
  await window.page.load('https://app.tamb.invalid/main.html');
  const hands = page(window.page);
  const served = vi.fn(async (_from: unknown, value: Value) => value);
  runtime.channels.serve('echo', served);

  const sent = { absent: undefined, none: null, list: [1] };
  const answer = await hands.bridge('https://canvas.example/').call('echo', sent);
  expect(answer).toStrictEqual({ none: null, list: [1] });
  const frame = { url: 'https://canvas.example/', isTop: false };
  expect(served).toHaveBeenCalledWith({ page: window.page, frame, window }, answer);
  await expect(hands.bridge().call('echo', { at: new Date() } as unknown as Value)).rejects.toThrow('Date');
  runtime.channels.stop('echo');
  await expect(hands.bridge().call('echo', null)).rejects.toThrow('channel "echo" has no handler');

  const [ours, theirs] = runtime.ports.pair();
  hands.bridge().onTold('port', (_, [port]) => port?.postMessage({ from: 'page' }));
  runtime.channels.tell(window.page, 'port', null, [theirs]);
  expect(await new Promise((resolve) => (ours.onValue(resolve), ours.start()))).toEqual({ from: 'page' });
  hands.told[0]?.ports[0]?.close();
});

test('a quit waits for held work and closes everything in order, and no events follow it', async () => {
  const clock = createManualClock();
  const { runtime, seen, system, settled } = createRuntimeDouble({ clock });
  const order: string[] = [];
  const held = Promise.withResolvers<void>();
  const window = runtime.windows.open(windowOptions);
  window.onCloseAsked((ask) => ask.refuse());
  window.on('closed', () => order.push('window'));
  runtime.ports.startService('coordinator.js', { name: 'coordinator' }).onExited(() => order.push('service'));
  runtime.life.onLastWindowClosed(() => order.push('last window'));
  runtime.life.onQuitBegan((hold) => {
    order.push('began');
    hold(held.promise);
    hold(new Promise(() => {}));
  });
  runtime.life.onQuitSettled(() => {
    order.push('settled');
    runtime.life.startAgain({ args: ['--again'] });
  });
  runtime.system.power.on('lock', () => order.push('lock'));

  runtime.life.quit();
  runtime.life.quit();
  held.resolve();
  await settled();
  expect(order).toEqual(['began']);
  // The second piece of work never ends.
  await clock.advance(60_000);
  system.power('lock');
  await settled();
  expect(order).toEqual(['began', 'window', 'settled', 'service']);
  expect(seen).toMatchObject({ exitCode: 0, nextStart: { args: ['--again'] } });
  expect(() => runtime.life.exitNow(1)).toThrow('ended with code 0');
});

test('a service receives what the host posts to it, and its exit closes the ports that it was given', async () => {
  const { runtime, seen } = createRuntimeDouble();
  const service = runtime.ports.startService('daemon.js', { name: 'daemon' });
  const [ours, theirs] = runtime.ports.pair();
  const received: Value[] = [];
  service.post({ key: new Uint8Array([1]) }, [theirs]);
  const [daemon] = seen.services;
  daemon?.parentPort.onValue((value, [port]) => {
    received.push(value);
    port?.post('ready');
  });
  daemon?.parentPort.start();
  ours.start();
  expect(await new Promise(ours.onValue)).toBe('ready');
  expect(received).toEqual([{ key: new Uint8Array([1]) }]);

  const closed = new Promise<void>(ours.onClosed);
  const exit = new Promise(service.onExited);
  daemon?.exit(2);
  await closed;
  expect(await exit).toBe(2);
});

test('a guest needs the host’s permission, and is closed with the page that holds it', async () => {
  const { runtime, settled } = createRuntimeDouble();
  const owner = runtime.windows.open(windowOptions).page;
  const attach = (url: string) => runtime.guests.attach(owner, { url, partition: 'own' });
  expect(attach('https://site.example')).toBeNull();
  runtime.guests.judgeAttach(owner, (guest) =>
    guest.url.startsWith('https://') ? { ...guest, partition: 'locked' } : null,
  );
  expect(attach('http://plain.example')).toBeNull();
  const guest = attach('https://site.example');
  expect(guest?.options.partition).toBe('locked');
  await owner.load('https://app.tamb.invalid/other.html');
  await settled();
  expect(guest?.page.isGone).toBe(true);
});

test('a picture has the same pixels after it was encoded and decoded', async () => {
  const { pictures } = createRuntimeDouble().runtime;
  const bytes = new Uint8Array([0, 0, 255, 255, 64, 0, 0, 128]);
  const picture = pictures.fromPixels([{ width: 2, height: 1, scale: 1, bytes }]);
  const again = await pictures.decode(await picture.encode('png'));
  expect((await again?.pixels())?.bytes).toEqual(bytes);
  const right = again?.crop({ x: 1, y: 0, width: 1, height: 1 }).resize(2, 2, 'good');
  expect(await right?.pixels()).toMatchObject({ width: 2, height: 2 });
  expect(await pictures.decode(new Uint8Array([1, 2, 3]))).toBeNull();
});
