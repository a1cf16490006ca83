import { expect, test, vi } from 'vitest';
import type { CartItem, CartLine } from '../../../contracts/host/cartItem.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost, type TestHost } from '../testing/testHost.ts';
import { CART_LINES_MAX, shownLinesOf } from './cartLines.ts';
import { cartLineIndexOf } from './offerMatch.ts';

const item = (path: string, options: Record<string, string> = {}): CartItem => ({
  offerUrl: path.startsWith('/') ? `https://shop.test${path}` : path,
  options: Object.entries(options).map(([name, value]) => ({ name, value })),
  title: 'Mug',
  imageUrl: '',
  variantLabel: '',
  productUrl: '',
  store: { name: 'Shop', logoUrl: '', siteUrl: '' },
  priceAmountCents: 100,
  priceCurrency: 'EUR',
});
const line = (held: CartItem, quantity = 1): CartLine => ({ item: held, quantity, addedAtMs: 1 });

test.each([
  ['another spelling', [item('/mug?id=1')], item('https://www.shop.test/mug/?utm_source=a&id=1'), 0],
  ['another parameter', [item('/mug?id=1')], item('/mug?id=2'), -1],
  ['an encoded route', [item('/#/p/mug?id=1')], item('/#%2Fp%2fmug/%3Fid=1'), 0],
  ['another route', [item('/#/p/mug')], item('/#/p/jug'), -1],
  ['other options', [item('/mug', { Colour: 'Red' })], item('/mug', { Colour: 'Blue' }), -1],
  ['fewer options', [item('/mug', { Colour: 'Red' })], item('/mug'), 0],
  ['fewer options, two lines', [item('/mug', { Size: 'S' }), item('/mug', { Size: 'L' })], item('/mug'), -1],
  ['more options', [item('/mug')], item('/mug', { Size: 'S' }), -1],
  [
    'the same options',
    [item('/mug', { Size: 'S' }), item('/mug', { Size: 'L' })],
    item('/mug/', { size: 'l' }),
    1,
  ],
])('finds the cart line of an item with %s', (_, held, wanted, index) => {
  expect(
    cartLineIndexOf(
      held.map((each) => line(each)),
      wanted,
    ),
  ).toBe(index);
});

async function openCart(lines: CartLine[]) {
  const [host, clock] = [createTestHost(), createManualClock()];
  const backend = { lines, sets: [] as string[], beforeSet: async () => {} };
  Object.assign(host.handlers, {
    listCartItems: () => backend.lines,
    async setCartItem({ item: given, quantity }: { item: CartItem; quantity: number }) {
      await backend.beforeSet();
      backend.sets.push(`${given.offerUrl} ${quantity}`);
      backend.lines = [
        ...backend.lines.filter((each) => each.item.offerUrl !== given.offerUrl),
        line(given, quantity),
      ];
      return backend.lines;
    },
  });
  const { cart } = (await openTestClient(host, clock)).client;
  return { host, clock, backend, cart, shown: () => shownLinesOf(cart.snapshotsFor('bot').get()) };
}

async function openPopout(host: TestHost) {
  const bridge = { ...host.bridge, args: ['--tamb-popout-agent=bot'] };
  return (await openTestClient({ ...host, bridge }, createManualClock())).client.cart;
}

test('a double press adds once, and overlapping adds build on each other and on the stored count', async () => {
  const { backend, cart } = await openCart([line(item('/mug'), 3)]);
  const outcomes = await Promise.all(
    ['/mug', '/mug', '/mug/?ref=ad'].map((path) => cart.add('bot', item(path))),
  );
  outcomes.push(await cart.add('bot', item('/mug')));
  expect(outcomes.map(({ kind }) => kind)).toEqual(['landed', 'skipped', 'landed', 'skipped']);
  expect(backend.sets).toEqual(['https://shop.test/mug 4', 'https://shop.test/mug 5']);
});

test('of quick changes the first and the last are sent, and a failed one is taken back', async () => {
  const { backend, cart } = await openCart([line(item('/mug'))]);
  const press = (quantities: number[]) =>
    Promise.all(quantities.map((quantity) => cart.setQuantity('bot', item('/mug'), quantity)));
  const wanted = () => [...(cart.wanted.get().get('bot')?.values() ?? [])].map(({ quantity }) => quantity);
  let later: Promise<unknown> | undefined;
  backend.beforeSet = async () => {
    later ??= press([3, 4, 5]);
    expect(wanted()).toEqual([5]);
  };
  await press([2]);
  await later;
  expect(backend.sets).toEqual(['https://shop.test/mug 2', 'https://shop.test/mug 5']);
  expect(wanted()).toEqual([]);
  backend.beforeSet = () => Promise.reject(new Error('down'));
  expect((await press([6, 7])).map(({ kind }) => kind)).toContain('failed');
  expect(wanted()).toEqual([]);
});

test('a full cart takes no new line, and a line stops at its maximum', async () => {
  const { backend, cart } = await openCart(
    Array.from({ length: CART_LINES_MAX }, (_, at) => line(item(`/${at}`), 99)),
  );
  expect(await cart.add('bot', item('/new'))).toEqual({ kind: 'skipped', reason: 'full' });
  expect(await cart.add('bot', item('/0'))).toEqual({ kind: 'skipped', reason: 'unchanged' });
  expect(backend.sets).toEqual([]);
});

test('a failed add is taken back and can be tried again at once', async () => {
  const { backend, cart, shown } = await openCart([]);
  backend.beforeSet = () => Promise.reject(new Error('down'));
  expect((await cart.add('bot', item('/mug'))).kind).toBe('failed');
  expect(shown() ?? []).toEqual([]);
  backend.beforeSet = async () => {};
  expect((await cart.add('bot', item('/mug'))).kind).toBe('landed');
  expect(shown()).toEqual([line(item('/mug'))]);
});

test('adds from two windows all count, also when an answer is lost', async () => {
  const { host, backend, cart } = await openCart([line(item('/mug'))]);
  const popout = await openPopout(host);
  await popout.add('bot', item('/jug'));
  const set = host.handlers.setCartItem!;
  host.handlers.setCartItem = async (args) => {
    await set(args);
    throw new Error('lost');
  };
  expect(await cart.add('bot', item('/mug'))).toEqual({ kind: 'landed' });
  expect(await popout.add('bot', item('/mug'))).toEqual({ kind: 'landed' });
  expect(backend.sets).toEqual([
    'https://shop.test/jug 1',
    'https://shop.test/mug 2',
    'https://shop.test/mug 3',
  ]);
});

test('items bought while the feed was down leave the cart once it is back', async () => {
  const { host, backend, cart, shown } = await openCart([line(item('/mug'))]);
  cart.snapshotsFor('bot').subscribe(() => {});
  await vi.waitUntil(() => shown()?.length === 1);
  backend.lines = [];
  host.coordinatorOf('ada').tell('server-feed', { isLive: true, isAfterGap: true });
  await vi.waitUntil(() => shown()?.length === 0);
});

test('an add that waits when the account changes never reaches the next one', async () => {
  const { host, backend, cart, shown } = await openCart([]);
  backend.beforeSet = async () => {
    host.signIn('bob');
    await new Promise((done) => setTimeout(done));
  };
  const outcomes = await Promise.all([cart.add('bot', item('/mug')), cart.add('bot', item('/jug'))]);
  expect(outcomes).toEqual(Array(2).fill({ kind: 'skipped', reason: 'reset' }));
  expect(backend.sets).not.toContain('https://shop.test/jug 1');
  await vi.waitFor(() => expect(shown() ?? []).toEqual([]));
});

test('an add that waits while a lost answer is being checked never reaches the next account', async () => {
  const { host, backend, cart, shown } = await openCart([]);
  cart.snapshotsFor('bot').subscribe(() => {});
  await vi.waitUntil(() => shown()?.length === 0);
  const isLooking = Promise.withResolvers<void>();
  backend.beforeSet = async () => {
    backend.beforeSet = async () => {};
    const { listCartItems } = host.handlers;
    host.handlers.listCartItems = async () => {
      host.handlers.listCartItems = listCartItems!;
      isLooking.resolve();
      throw new Error('away');
    };
    throw new Error('lost');
  };
  const adds = Promise.all([cart.add('bot', item('/mug')), cart.add('bot', item('/jug'))]);
  await isLooking.promise;
  await new Promise((done) => setTimeout(done));
  host.signIn('bob');
  expect(await adds).toEqual(Array(2).fill({ kind: 'skipped', reason: 'reset' }));
  expect(backend.sets).toEqual([]);
});

test('a held line is checked out once, and can be freed from another window', async () => {
  const { host, backend, cart } = await openCart([line(item('/mug'))]);
  const holds = (checkout: CartLine['checkout']) => () =>
    (backend.lines = backend.lines.map(({ item: held }) => ({
      ...line(held),
      ...(checkout && { checkout }),
    })));
  const cancelled: string[] = [];
  Object.assign(host.handlers, {
    startCartCheckout: holds({ startedAtMs: 1, status: 'pending', isLocked: true }),
    cancelCartCheckout({ checkoutId }: { checkoutId: string }) {
      cancelled.push(checkoutId);
      return holds(undefined)();
    },
  });
  const popout = await openPopout(host);
  const start = (id: string, shown = line(item('/mug'))) =>
    popout.startCheckout('bot', [shown], { id, sessionId: 'thread/1' });
  expect((await start('other price', line({ ...item('/mug'), priceAmountCents: 99 }))).kind).toBe('skipped');
  expect((await start('other quantity', line(item('/mug'), 2))).kind).toBe('skipped');
  expect(await start('first')).toEqual({ kind: 'landed' });
  expect((await start('second')).kind).toBe('skipped');
  expect((await popout.setQuantity('bot', item('/mug'), 2)).kind).toBe('skipped');

  const started = await cart.startedCheckouts('bot');
  expect(started).toEqual([{ id: 'first', sessionId: 'thread/1' }]);
  expect(await popout.isCheckoutWanted('bot', started[0]!)).toBe(true);
  await cart.callOffCheckouts('bot', started);
  expect(await popout.isCheckoutWanted('bot', started[0]!)).toBe(false);
  expect(await cart.cancelCheckout('bot', ['first'])).toEqual({ kind: 'landed' });
  expect(cancelled).toEqual(['first']);
  expect(await cart.startedCheckouts('bot')).toEqual([]);
});

test.each([
  ['pending', false, 'skipped'],
  ['failed', true, 'skipped'],
  ['failed', false, 'landed'],
] as const)(
  'another checkout of a line whose checkout is %s (locked: %s) is %s',
  async (status, isLocked, kind) => {
    const { host, backend, cart } = await openCart([
      { ...line(item('/mug')), checkout: { startedAtMs: 1, status, isLocked } },
    ]);
    host.handlers.startCartCheckout = () => backend.lines;
    expect(await cart.startCheckout('bot', backend.lines, { id: 'next', sessionId: '' })).toMatchObject({
      kind,
    });
  },
);

test('of two windows that check out at once only one succeeds, and its checkout can be cancelled', async () => {
  const { host, backend, cart } = await openCart([line(item('/mug'))]);
  const popout = await openPopout(host);
  const start = (window: typeof cart, id: string) =>
    window.startCheckout('bot', backend.lines, { id, sessionId: '' });
  host.handlers.startCartCheckout = async ({ checkoutId }) => {
    if (checkoutId === 'late') throw new Error('It is being paid for.');
    expect((await start(popout, 'late')).kind).toBe('failed');
    return backend.lines;
  };
  expect(await start(cart, 'first')).toEqual({ kind: 'landed' });
  expect(await cart.startedCheckouts('bot')).toContainEqual({ id: 'first', sessionId: '' });
});

/** A pop-out has begun a checkout, and the main window sees that its line is held. */
async function openWhileHolding(answered: Promise<void>) {
  const { host, clock, backend, cart, shown } = await openCart([line(item('/mug'))]);
  const cancelled: unknown[] = [];
  Object.assign(host.handlers, {
    async startCartCheckout() {
      const checkout = { startedAtMs: 1, status: 'pending', isLocked: true } as const;
      backend.lines = [{ ...line(item('/mug')), checkout }];
      await answered;
      return backend.lines;
    },
    cancelCartCheckout({ checkoutId }: { checkoutId: string }) {
      cancelled.push(checkoutId);
      return (backend.lines = [line(item('/mug'))]);
    },
  });
  const popout = await openPopout(host);
  const id = crypto.randomUUID();
  const started = popout.startCheckout('bot', backend.lines, { id, sessionId: '' });
  await vi.waitUntil(() => backend.lines[0]?.checkout);
  cart.reload('bot');
  await vi.waitUntil(() => shown()?.[0]?.checkout);
  return { host, clock, cart, shown, id, started, cancelled };
}

test('cart lines are freed if their window closed before it could ask the Bot', async () => {
  const { cart, shown, id, cancelled } = await openWhileHolding(new Promise(() => {}));
  expect(cancelled).toEqual([]);
  // As the browser does for a window that ends.
  await navigator.locks.request(`cart-checkout:${id}`, { steal: true }, () => {});
  cart.reload('bot');
  await vi.waitUntil(() => !shown()?.[0]?.checkout);
  expect([cancelled, await cart.startedCheckouts('bot')]).toEqual([[id], []]);
});

test.each(['nobody', 'the user'])(
  'lines that can’t be freed at first are freed later, and only once (freed meanwhile by %s)',
  async (who) => {
    const { host, clock, cart, shown, id, cancelled } = await openWhileHolding(new Promise(() => {}));
    const cancel = host.handlers.cancelCartCheckout!;
    const failing = vi.fn(() => Promise.reject(new Error('down')));
    host.handlers.cancelCartCheckout = failing;
    await navigator.locks.request(`cart-checkout:${id}`, { steal: true }, () => {});
    cart.reload('bot');
    await vi.waitUntil(() => clock.pendingMs().length > 0 && failing.mock.calls.length > 0);
    // The failure causes a reread of the cart, which mustn't be the next attempt.
    await new Promise((done) => setTimeout(done, 50));
    expect(failing).toHaveBeenCalledOnce();
    host.handlers.cancelCartCheckout = cancel;
    if (who === 'the user') await cart.cancelCheckout('bot', [id]);
    await clock.advance(2_000);
    await vi.waitUntil(() => !shown()?.[0]?.checkout);
    await new Promise((done) => setTimeout(done, 50));
    expect([cancelled, await cart.startedCheckouts('bot')]).toEqual([[id], []]);
  },
);

test('a checkout isn’t cancelled if its answer comes while another window checks whose it is', async () => {
  const answer = Promise.withResolvers<void>();
  const { host, cart, started, cancelled } = await openWhileHolding(answer.promise);
  const listKeys = host.handlers.listClientPersistenceKeys!;
  const looked = vi.fn(async (args: Record<string, unknown>) => {
    const keys = listKeys(args);
    host.handlers.listClientPersistenceKeys = listKeys;
    answer.resolve();
    await started;
    return keys;
  });
  host.handlers.listClientPersistenceKeys = looked;
  cart.reload('bot');
  expect(await started).toEqual({ kind: 'landed' });
  await looked.mock.results[0]?.value;
  await new Promise((done) => setTimeout(done, 50));
  expect(cancelled).toEqual([]);
});
