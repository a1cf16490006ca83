import { expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../desktop-runtime/double/runtimeDouble.ts';
import {
  BOOT_SNAPSHOT_CHANNEL,
  COORDINATOR_PORT_CHANNEL,
  COORDINATOR_PORT_REQUEST_CHANNEL,
  ZOOM_FACTOR_CHANNEL,
} from '../contracts/bridges/pageChannels.ts';
import { createDesktopBridge } from './desktopBridge.ts';

function open() {
  const { runtime, page, settled } = createRuntimeDouble();
  const { channels, ports, windows } = runtime;
  channels.serveNow(BOOT_SNAPSHOT_CHANNEL, () => ({ mainEdge: 'starting' }));
  channels.serveNow(ZOOM_FACTOR_CHANNEL, () => 1);
  const window = windows.open({ title: 'Main', content: { width: 800, height: 600 }, page: {} });
  const bridge = createDesktopBridge(page(window.page).bridge());
  const sendPort = async (accountSlot: string | null) => {
    const [ours, theirs] = ports.pair();
    const closed = vi.fn();
    ours.onClosed(closed);
    channels.tell(window.page, COORDINATOR_PORT_CHANNEL, { accountSlot }, [theirs]);
    await settled();
    return { ours, closed };
  };
  return { bridge, channels, sendPort };
}

test('only the holder of the claim gets the coordinator’s port', async () => {
  const { bridge, channels, sendPort } = open();
  const requested = vi.fn(async () => null);
  channels.serve(COORDINATOR_PORT_REQUEST_CHANNEL, requested);
  const taken = vi.fn((port: MessagePort, _accountSlot: string | null) => port.close());
  const claim = bridge.ports.claim(taken);
  expect(bridge.ports.claim(() => {})).toBeNull();
  await claim?.request();
  expect(requested).toHaveBeenCalledOnce();

  const { ours } = await sendPort('ada');
  expect(taken).toHaveBeenCalledWith(expect.any(MessagePort), 'ada');
  ours.close();

  claim?.release();
  const late = await sendPort('bo');
  await expect.poll(() => late.closed.mock.calls.length).toBe(1);
  expect(taken).toHaveBeenCalledOnce();
});

test('a page can call only the channels of an edge', async () => {
  const { bridge, channels } = open();
  channels.serve('tamb:main:call:echo', async (_, value) => value);
  channels.serve('secrets', async () => 'secret');
  expect(await bridge.edge.invoke('tamb:main:call:echo', { a: 1 })).toEqual({ a: 1 });
  await expect(bridge.edge.invoke('secrets', null)).rejects.toThrow("isn't a channel of an edge");
  expect(() => bridge.edge.on('secrets', () => {})).toThrow("isn't a channel of an edge");
});
