import { expect, test, vi } from 'vitest';
import { writeMediaAddress } from './mediaAddress.ts';
import { createMediaTokens } from './mediaToken.ts';
import { createMediaScheme } from './mediaScheme.ts';

test('media come from the first source that has them, and only for their account', async () => {
  const tokenOf = createMediaTokens();
  const box = vi.fn(async (_: Request, { path }: { path: string }) => new Response(path));
  const serve = createMediaScheme({
    sources: { store: [async () => null, box] },
    gate: {
      departures: 0,
      admitMedia: async (token) => (token === tokenOf('ada', 1) ? 'served' : 'refused'),
    },
  });
  const ask = async (source: 'store' | 'backend', accountToken: string | null) => {
    const url = writeMediaAddress('media', { source, path: '/agents/a b/ü.mp4', accountToken });
    const response = await serve(new Request(url));
    return response.ok ? response.text() : response.status;
  };
  expect(await ask('store', tokenOf('ada', 1))).toBe('/agents/a b/ü.mp4');
  expect(await ask('backend', tokenOf('ada', 1))).toBe(404);
  expect([await ask('store', tokenOf('ada', 0)), await ask('store', null)]).toEqual([404, 404]);
  expect(box).toHaveBeenCalledOnce();
  expect((await serve(new Request('tamb-media://elsewhere/store/x'))).status).toBe(404);
});
