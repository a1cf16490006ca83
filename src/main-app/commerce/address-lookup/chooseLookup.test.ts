import { expect, test, vi } from 'vitest';
import { createBuiltInAddressLookup } from './builtIn.ts';
import { createAddressLookup } from './chooseLookup.ts';
import { loadNativeAddresses } from './native.ts';

const remote = createBuiltInAddressLookup();
const picked = { id: 'stale', title: '1 Main St', subtitle: 'Salem, OR' };

test('a Mac without the native module tries to load it once, and asks the backend instead', async () => {
  const loadNative = vi.fn(() => loadNativeAddresses('darwin'));
  const lookup = createAddressLookup({ platform: 'darwin', loadNative, remote });
  expect(await lookup.suggest('  ', 't')).toEqual({ outcome: 'suggested', suggestions: [] });
  expect(loadNative).not.toHaveBeenCalled();
  expect(await lookup.suggest('N1 9GU, United Kingdom', 't')).toMatchObject({
    suggestions: [
      { title: 'London N1 9GU', subtitle: 'United Kingdom' },
      { title: '12 Wren Mews', subtitle: 'London N1 9GU, United Kingdom' },
    ],
  });
  expect(await lookup.resolve(picked, 't')).toEqual({ outcome: 'unresolved' });
  expect(loadNative).toHaveBeenCalledOnce();
});

test.each([
  [
    'the same address',
    [
      { ...picked, id: 'other', subtitle: 'Salem, MA' },
      { ...picked, id: 'fresh' },
    ],
    'fresh',
  ],
  ['only the same street', [{ ...picked, id: 'other', subtitle: 'Salem, MA' }], undefined],
  ['a list with a broken entry', [{ ...picked, id: 'fresh' }, { id: '' }], undefined],
])('a stale id resolves to $2 when a new search finds %s', async (_, found, street) => {
  const native = {
    suggest_addresses_async: async (query: string) => (query === '1 Main St, Salem, OR' ? found : null),
    resolve_address_async: async (id: string) =>
      id === 'stale' ? Promise.reject(new Error(id)) : { street: id },
  };
  const lookup = createAddressLookup({
    platform: 'darwin',
    loadNative: () => ({ kind: 'loaded', native }),
    remote,
  });
  expect(await lookup.resolve(picked, 't')).toEqual(
    street ? { outcome: 'resolved', parts: { street } } : { outcome: 'unresolved' },
  );
});
