import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { createBroker, createClient, type MessageBus } from 'dbus-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createPictures } from '../../../pictures/pictures.ts';
import { createTray } from './tray.ts';

const WATCHER = 'org.kde.StatusNotifierWatcher';

/** A panel without a screen, which takes in icons and reads them as real panels do. */
async function openPanel(address: string) {
  const bus: MessageBus = createClient({ busAddress: address });
  const taken = vi.fn((_path: string, { sender }: { sender: string }) => void (owner = sender));
  let owner = '';
  bus.exportInterface(
    { RegisterStatusNotifierItem: taken, IsStatusNotifierHostRegistered: true },
    '/StatusNotifierWatcher',
    {
      name: WATCHER,
      methods: { RegisterStatusNotifierItem: ['s', '', ['service'], []] },
      properties: { IsStatusNotifierHostRegistered: 'b' },
    },
  );
  await bus.ownName(WATCHER);
  const ask = (path: string, face: string, member: string, signature: string, ...body: unknown[]) =>
    bus.invoke({ destination: owner, path, interface: face, member, signature, body });
  return {
    taken,
    close: () => bus.close(),
    property: (name: string) =>
      ask(
        taken.mock.calls[0]![0],
        'org.freedesktop.DBus.Properties',
        'Get',
        'ss',
        'org.kde.StatusNotifierItem',
        name,
      ),
    menu: (member: string, signature: string, ...body: unknown[]) =>
      ask('/MenuBar', 'com.canonical.dbusmenu', member, signature, ...body),
  };
}

test('the tray icon waits for a panel, moves to the next one, and its menu items work', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'bus-'));
  const address = await new Promise<string>((resolve) => {
    const broker = createBroker().listen({ socket: join(folder, 'bus') }, (_, given) => resolve(given));
    onTestFinished(() => {
      broker.close();
      rmSync(folder, { recursive: true, force: true });
    });
  });
  /** A single half-transparent pixel. */
  const dotOf = (...colour: [blue: number, green: number, red: number]) => {
    const dot = createPictures().fromPixels([
      { width: 1, height: 1, scale: 1, bytes: Uint8Array.of(...colour, 128) },
    ]);
    return Object.assign(dot, { pixels: vi.fn(dot.pixels) });
  };
  const [first, blink, red] = [dotOf(0, 0, 0), dotOf(128, 0, 0), dotOf(0, 0, 128)];
  const tray = createTray('Bots', { DBUS_SESSION_BUS_ADDRESS: address }).open(first);
  onTestFinished(tray.close);
  await vi.waitFor(() => expect(first.pixels).toHaveBeenCalled());
  tray.show(blink);
  tray.show(red);
  const chosen = vi.fn();
  tray.setMenu([{ label: 'Ask_me', keys: 'CommandOrControl+Shift+1', onChosen: chosen }, 'line']);

  const panel = await openPanel(address);
  await vi.waitFor(() => expect(tray.isShown).toBe(true));
  expect(await panel.property('IconPixmap')).toMatchObject([[1, 1, Buffer.from([128, 255, 0, 0])], {}]);
  expect(blink.pixels).not.toHaveBeenCalled();
  tray.show(dotOf(0, 128, 0));
  await vi.waitFor(async () =>
    expect(await panel.property('IconPixmap')).toMatchObject([[1, 1, Buffer.from([128, 0, 255, 0])], {}]),
  );
  const [, [, , items]] = await panel.menu('GetLayout', 'iias', 0, -1, []);
  expect(items).toMatchObject([
    [expect.any(Number), { label: 'Ask__me', shortcut: [['Control', 'Shift', '1']] }, []],
    [expect.any(Number), { type: 'separator' }, []],
  ]);
  await panel.menu('Event', 'isvu', items[0][0], 'clicked', ['i', 0], 0);
  expect(chosen).toHaveBeenCalledOnce();

  // An open menu keeps its items: another one could come under the pointer just as it is pressed.
  const labels = async () => {
    const [, [, , shown]] = await panel.menu('GetLayout', 'iias', 0, -1, []);
    return shown.map(([, { label }]: [number, { label?: string }]) => label);
  };
  await panel.menu('Event', 'isvu', 0, 'opened', ['i', 0], 0);
  tray.setMenu([{ label: 'Other', onChosen() {} }]);
  tray.setMenu([{ label: 'Newest', onChosen() {} }]);
  await setTimeout(50);
  expect(await labels()).toEqual(['Ask__me', undefined]);
  await panel.menu('Event', 'isvu', 0, 'closed', ['i', 0], 0);
  expect(await labels()).toEqual(['Newest']);
  await panel.menu('Event', 'isvu', items[0][0], 'clicked', ['i', 0], 0);
  expect(chosen).toHaveBeenCalledTimes(2);

  await panel.close();
  await vi.waitFor(() => expect(tray.isShown).toBe(false));
  const next = await openPanel(address);
  onTestFinished(() => void next.close());
  await vi.waitFor(() => expect(tray.isShown).toBe(true));
});
