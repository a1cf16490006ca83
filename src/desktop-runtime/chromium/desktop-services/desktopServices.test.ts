import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createBroker, createClient, type DBusBroker, type MessageBus } from 'dbus-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createDesktopServices, type DesktopServices } from './desktopServices.ts';

let folder = '';
let broker: DBusBroker;
let desktop: MessageBus;
let services: DesktopServices;

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'bus-'));
  const address = await new Promise<string>((resolve) => {
    broker = createBroker().listen({ socket: join(folder, 'bus') }, (_, given) => resolve(given));
  });
  desktop = createClient({ busAddress: address });
  services = createDesktopServices({
    appName: 'Bots',
    icon: 'bots',
    env: { DBUS_SESSION_BUS_ADDRESS: address, DBUS_SYSTEM_BUS_ADDRESS: address },
    idleMsOfScreen: () => null,
  });
});
afterEach(() => {
  broker.close();
  rmSync(folder, { recursive: true, force: true });
});

test('the login service’s signals for lock, idle, sleep and shutdown are passed on', async () => {
  const session = { Id: 'c2', LockedHint: false, Active: true, IdleHint: false, IdleSinceHint: 0 };
  const types = { Id: 's', LockedHint: 'b', Active: 'b', IdleHint: 'b', IdleSinceHint: 't' };
  const service = 'org.freedesktop.login1';
  const [root, path] = ['/org/freedesktop/login1', '/org/freedesktop/login1/session/c2'];
  const name = `${service}.Session`;
  for (const at of [path, `${root}/session/auto`])
    desktop.exportInterface(session, at, { name, properties: types });
  const manager = { GetSession: () => path };
  const methods = { GetSession: ['s', 'o', ['id'], ['path']] as [string, string, string[], string[]] };
  desktop.exportInterface(manager, root, { name: `${service}.Manager`, methods });
  await desktop.ownName(service);

  const { power } = services;
  const heard: string[] = [];
  for (const what of ['suspend', 'resume', 'lock', 'unlock', 'user-away', 'user-back'] as const)
    power.on(what, () => heard.push(what));
  power.onShutdown(() => heard.push('shutdown'));
  await services.follow();

  const change = async (changes: Partial<typeof session>, event: string) => {
    Object.assign(session, changes);
    desktop.emitPropertiesChanged(path, name, changes);
    await vi.waitFor(() => expect(heard.at(-1)).toBe(event));
  };
  await change({ LockedHint: true }, 'lock');
  expect(power.isLocked()).toBe(true);
  await change({ LockedHint: false }, 'unlock');
  await change({ Active: false, IdleHint: true, IdleSinceHint: (Date.now() - 90_000) * 1000 }, 'user-away');
  expect(power.idleSeconds()).toBeGreaterThanOrEqual(90);
  for (const [signal, begins] of [
    ['PrepareForSleep', true],
    ['PrepareForSleep', false],
    ['PrepareForShutdown', true],
  ] as const)
    desktop.sendSignal(root, `${service}.Manager`, signal, 'b', [begins]);
  await vi.waitFor(() => expect(heard.slice(3)).toEqual(['suspend', 'resume', 'shutdown']));
});

test('a notice reaches the desktop with its text escaped, and clicks on it are reported', async () => {
  const notice = () =>
    services.notice.make({
      title: 'Ada',
      body: 'a < b & c',
      silent: true,
      urgency: 'critical',
      clickLabel: 'Open',
    });
  await services.follow();
  expect(notice().show).toThrow();

  const name = 'org.freedesktop.Notifications';
  const path = '/org/freedesktop/Notifications';
  const shown: unknown[][] = [];
  const signal = (member: string, types: string, ...facts: unknown[]) =>
    desktop.sendSignal(path, name, member, types, facts);
  const notYet = () => {
    throw new Error('The service has its name, but not its object.');
  };
  desktop.exportInterface(
    {
      GetCapabilities: vi.fn(() => ['actions', 'body-markup']).mockImplementationOnce(notYet),
      Notify(...message: unknown[]) {
        const number = shown.push(message) + 6;
        // Sent before the call has its answer.
        signal('ActionInvoked', 'us', number, 'default');
        return number;
      },
      CloseNotification: (id: number) => signal('NotificationClosed', 'uu', id, 3),
    },
    path,
    {
      name,
      methods: {
        GetCapabilities: ['', 'as', [], ['list']],
        Notify: ['susssasa{sv}i', 'u', [], ['id']],
        CloseNotification: ['u', '', ['id'], []],
      },
    },
  );
  await desktop.ownName(name);
  await vi.waitFor(() => expect(services.notice.isSupported()).toBe(true));

  const heard: string[] = [];
  const opened = notice();
  opened.on('click', () => heard.push('click'));
  opened.on('close', () => heard.push('close'));
  opened.show();
  await vi.waitFor(() => expect(shown).toHaveLength(1));
  expect(shown[0]!.slice(0, 6)).toEqual(['Bots', 0, 'bots', 'Ada', 'a &lt; b &amp; c', ['default', 'Open']]);
  expect(shown[0]![6]).toMatchObject({ 'desktop-entry': 'bots' });
  await vi.waitFor(() => expect(heard).toEqual(['click']));
  signal('ActionInvoked', 'us', 7, 'default');
  await vi.waitFor(() => expect(heard).toEqual(['click', 'click']));
  opened.close();
  await vi.waitFor(() => expect(heard).toEqual(['click', 'click', 'close']));
});

test('the portal’s file dialog returns a path or null, and fails on a desktop without a portal', async () => {
  const choose = () =>
    services.fileChooser({ kind: 'target', title: 'Save', over: 255, folder: '/down', name: 'a.wav' });
  await expect(choose()).rejects.toThrow();

  const [service, path] = ['org.freedesktop.portal.Desktop', '/org/freedesktop/portal/desktop'];
  const request = `${path}/request/1/t`;
  const outcomes = [0, 1];
  const SaveFile = vi.fn(() => {
    // Sent before the call has its answer.
    const results = [['uris', ['as', ['file:///down/a%20b.wav']]]];
    desktop.sendSignal(request, 'org.freedesktop.portal.Request', 'Response', 'ua{sv}', [
      outcomes.shift(),
      results,
    ]);
    return request;
  });
  desktop.exportInterface({ SaveFile }, path, {
    name: 'org.freedesktop.portal.FileChooser',
    methods: { SaveFile: ['ssa{sv}', 'o', [], ['request']] },
  });
  await desktop.ownName(service);
  expect([await choose(), await choose()]).toEqual(['/down/a b.wav', null]);
  expect(SaveFile.mock.calls[0]!.slice(0, 2)).toEqual(['x11:ff', 'Save']);
});

test('a screen reader that is turned on later is noticed', async () => {
  const [service, path, name] = ['org.a11y.Bus', '/org/a11y/bus', 'org.a11y.Status'];
  const status = { IsEnabled: false, ScreenReaderEnabled: false };
  const properties = { IsEnabled: 'b', ScreenReaderEnabled: 'b' };
  desktop.exportInterface(status, path, { name, properties });
  await desktop.ownName(service);
  await services.follow();
  expect(services.usesAssistiveTech()).toBe(false);
  status.ScreenReaderEnabled = true;
  desktop.emitPropertiesChanged(path, name, { ScreenReaderEnabled: true });
  await vi.waitFor(() => expect(services.usesAssistiveTech()).toBe(true));
});
