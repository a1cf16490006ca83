import { expect, test } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { readClientEnvironment } from '../../foundation/model/addresses/clientEnvironment.ts';
import { createListeners } from '../../foundation/ports/listeners.ts';
import { registerAppSchemes } from '../../main-core/windows/appSchemes.ts';
import { writeMediaAddress } from './served-media/mediaAddress.ts';
import { accountScopeOfPrincipal } from '../../foundation/model/accounts/accountScope.ts';
import type { PresentAccount } from '../accounts/accountTracker.ts';
import { createLibraryAndMediaArea } from './area.ts';

const tokenNaming = (sub: string) =>
  ['{}', JSON.stringify({ sub }), ''].map((part) => Buffer.from(part).toString('base64url')).join('.');

test('pictures of the backend are served to the signed-in account, and never to the next one', async () => {
  const { runtime, page } = createRuntimeDouble();
  registerAppSchemes(runtime.schemes);
  const user = { slot: 'ada' };
  const arrivals = createListeners<[PresentAccount | null]>();
  const area = createLibraryAndMediaArea({
    core: { runtime },
    accounts: {
      tracker: { follow: arrivals.add },
      access: {
        backend: readClientEnvironment({ TAMB_BACKEND_URL: 'https://api.example' }, 'desktop', 'linux')
          .backend,
        fetch: async (_, init) => new Response(new Headers(init?.headers).get('authorization')),
        getAccessToken: async () => tokenNaming(user.slot),
        getTeamId: async () => undefined,
        getMachineId: async () => 'm1',
      },
    },
  });
  const window = runtime.windows.open({ title: 'App', content: { width: 800, height: 600 }, page: {} });
  const addressFor = (slot: string) =>
    writeMediaAddress('image', {
      source: 'backend',
      path: '/photos/1',
      accountToken: area.mediaTokenFor(slot),
    });
  const load = async (address: string) => {
    const response = await page(window.page).fetch(address);
    return response.ok ? response.text() : response.status;
  };
  const signIn = (slot: string) =>
    arrivals.tell({ slot, scope: accountScopeOfPrincipal({ principal: slot }) });

  signIn('ada');
  const adas = addressFor('ada');
  expect(await load(adas)).toBe(`Bearer ${tokenNaming('ada')}`);

  // The credentials change first, and pages hear of it last.
  user.slot = 'bob';
  const other = adas.replace('photos/1', 'photos/2');
  expect(await load(other)).toBe(503);
  area.noteAccountDeparted();
  const early = load(adas);
  signIn('bob');
  expect([await early, await load(addressFor('bob'))]).toEqual([404, `Bearer ${tokenNaming('bob')}`]);
  expect(await load(addressFor('ada'))).toBe(404);
});
