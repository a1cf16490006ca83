import { expect, test, vi } from 'vitest';
import type { Value } from '../../foundation/ports/value.ts';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { type EdgeDeclaration, rpcMethod } from '../../foundation/edge/declaration.ts';
import { createEdgeBridge } from '../../foundation/edge/edgeBridge.ts';
import { serveEdge } from '../../foundation/edge/serveEdge.ts';
import { rpcBytes, rpcNullable, rpcString } from '../../foundation/validate/rpcValidator.ts';
import { hostInvokeTransport } from './hostInvokeTransport.ts';

const methods = {
  storePhoto: rpcMethod<{ size: number; note: string | null }>().args({
    photo: rpcBytes(),
    note: rpcNullable(rpcString()),
  }),
};
const declaration: EdgeDeclaration<typeof methods, { stored: string }> = {
  edge: 'photos',
  methods,
  hasEvents: true,
};

test('an edge works over the page bridge, and tells the app apart from the frames in it', async () => {
  const { runtime, page, settled } = createRuntimeDouble();
  const { channels, windows } = runtime;
  const window = windows.open({ title: 'Photos', content: { width: 800, height: 600 }, page: {} });
  const transport = hostInvokeTransport(
    channels,
    ({ frame }) => ({ isTop: frame.isTop }),
    (channel, payload) => channels.tellAll(channel, payload as Value),
  );
  const edge = serveEdge(declaration, {
    transport,
    trust: { app: { kind: 'require', test: ({ isTop }) => isTop, denial: 'Only for the app itself.' } },
    handlers: {
      storePhoto: { trust: 'app', run: ({ photo, note }) => ({ size: photo.length, note }) },
    },
  });
  const clientIn = (frameUrl?: string) => {
    const bridge = page(window.page).bridge(frameUrl);
    return createEdgeBridge(declaration, {
      invoke: (channel, payload) => bridge.call(channel, payload as Value),
      on: (channel, listener) => bridge.onTold(channel, (payload) => listener(payload)),
    });
  };
  const stored = vi.fn<(name: string) => void>();
  clientIn().subscribe({ stored });
  const photo = { photo: new Uint8Array(3), note: null };

  expect(await clientIn().storePhoto(photo)).toEqual({ size: 3, note: null });
  await expect(clientIn('https://guest.example').storePhoto(photo)).rejects.toMatchObject({
    code: 'edge/denied',
  });
  edge.emit('stored', 'sunset');
  await settled();
  expect(stored).toHaveBeenCalledExactlyOnceWith('sunset');
  edge.dispose();
  await expect(clientIn().storePhoto(photo)).rejects.toMatchObject({ code: 'edge/transport' });
});
