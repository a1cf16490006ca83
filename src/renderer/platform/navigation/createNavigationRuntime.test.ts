import { expect, test, vi } from 'vitest';
import { rpcObject, rpcString } from '../../../foundation/validate/rpcValidator.ts';
import { declareEntrypoint, type EntrypointOptions } from './declareEntrypoint.ts';
import type { LoaderOutcome } from './entrypointHandlers.ts';
import type { EntrypointLink } from './entrypointLink.ts';
import type { RenderTracer } from './renderTracing.ts';
import { declareSurfaces } from './surfaces.ts';
import type { TimingMeasures } from './timingMeasures.ts';
import { navigationOf } from './testing/navigationOf.ts';

const plain = () => declareEntrypoint();
const redirectTo = (link: () => EntrypointLink) => (): LoaderOutcome => ({
  kind: 'redirect',
  redirect: { link: link() },
});

/** A loader that finishes when the test says so. */
function heldLoader() {
  const ends: ((outcome: LoaderOutcome) => void)[] = [];
  const loader = () => new Promise<LoaderOutcome>((end) => ends.push(end));
  return { ends, loader };
}

test('the view opened last is shown, however late the earlier one finishes loading', async () => {
  const held = heldLoader();
  const [slow, quick] = [declareEntrypoint({ loader: held.loader }), plain()];
  const { actions, shown, store } = navigationOf({
    'slow/views/workspace': slow,
    'quick/views/workspace': quick,
  });
  const first = actions.open(slow.link());
  await vi.waitFor(() =>
    expect(store.getCanonicalSnapshot().surfaces.workspace?.pending?.link).toEqual(slow.link()),
  );
  expect(await actions.open(quick.link())).toBe(true);
  held.ends[0]?.({ kind: 'value' });
  expect([await first, shown()]).toEqual([false, 'workspace:quick']);
});

test('tracing records how long checking a view’s availability and publishing it take', async () => {
  const view = declareEntrypoint({ availability: () => true });
  const { actions, runtime } = navigationOf({ 'notes/views/workspace': view });
  const kinds = new Set<string>();
  const measures: TimingMeasures = {
    active: true,
    now: () => 1,
    record: ({ detail }) => kinds.add('policies' in detail ? JSON.stringify(detail) : detail.kind),
  };
  runtime.trace.current = { measures, noteFallbackInserted() {} } as unknown as RenderTracer;
  await actions.open(view.link());
  expect(kinds).toContain('{"kind":"availability","cause":"open","paths":1,"policies":1}');
  expect(kinds).toContain('publish');
});

test('a refused view leaves everything as it was, and says why once', async () => {
  const refused = declareEntrypoint({
    loader() {
      throw new Error('no luck');
    },
  });
  const named = declareEntrypoint({ params: rpcObject({ name: rpcString() }) });
  const { actions, shown, store, errors } = navigationOf({
    'refused/views/workspace': refused,
    'named/views/workspace': named,
  });
  await actions.open(named.link({ name: 'a' }));
  expect(await actions.open(refused.link())).toBe(false);
  expect(await actions.open(named.link({ name: 7 } as never))).toBe(false);
  expect([shown(), errors]).toEqual(['workspace:named?{"name":"a"}', ['refused preload: no luck']]);
  expect(store.getCanonicalSnapshot().surfaces.workspace?.pending).toBe(null);
});

test.each(['loader', 'resolve'] as const)(
  'four redirects in a row by %s are followed, a fifth is refused',
  async (way) => {
    const all: ReturnType<typeof plain>[] = [];
    const chained = (next: number): EntrypointOptions<undefined> =>
      way === 'loader'
        ? { loader: redirectTo(() => all[next]!.link()) }
        : { resolve: async () => ({ link: all[next]!.link() }) };
    all.push(...[1, 2, 3, 4, 5].map((next) => declareEntrypoint(chained(next))), plain());
    const folders = Object.fromEntries(all.map((one, at) => [`v${at}/views/workspace`, one]));
    const { actions, shown, errors } = navigationOf(folders);
    await actions.open(all[0]!.link());
    expect([shown(), errors]).toEqual(['', ['v4 preload: redirected 5 times in a row']]);
    await actions.open(all[1]!.link());
    expect(shown()).toBe('workspace:v5');
  },
);

test('a link can resolve to a web address, or to nothing to show', async () => {
  const outcomes: Record<string, object> = {
    web: { url: 'https://a.example' },
    done: { handled: true },
    odd: {},
  };
  const door = declareEntrypoint({
    params: rpcString(),
    resolve: (link) => outcomes[link.params ?? ''] as { handled: true },
  });
  const openExternal = vi.fn();
  const { actions, shown, errors } = navigationOf(
    { 'door/views/overlay': door },
    { navigation: { openExternal } },
  );
  for (const kind of ['web', 'done', 'odd']) await actions.open(door.link(kind), { disposition: 'side' });
  expect(openExternal).toHaveBeenCalledExactlyOnceWith('https://a.example', { disposition: 'side' });
  expect([shown('overlay'), errors]).toEqual([
    '',
    ['door preload: resolve of "door" returned an unknown outcome'],
  ]);
});

test('the user steps back, forward and out of views', async () => {
  const loader = vi.fn(async () => {});
  const [a, b, help] = [declareEntrypoint({ loader }), plain(), plain()];
  const { actions, shown } = navigationOf({
    'a/views/workspace': a,
    'b/views/workspace': b,
    'help/views/overlay': help,
  });
  const both = () => [shown(), shown('overlay')];
  await actions.open(a.link());
  await actions.open(b.link());
  await actions.open(help.link());
  await actions.push(help.link());
  expect(both()).toEqual(['workspace:b', 'overlay:help']);
  await actions.back();
  await actions.back();
  expect([both(), loader.mock.calls.length]).toEqual([['workspace:a', ''], 2]);
  await actions.forward();
  actions.pop('workspace');
  actions.pop('workspace');
  expect([shown(), await actions.forward(), await actions.back(), shown()]).toEqual([
    '',
    false,
    true,
    'workspace:b',
  ]);
});

test('closing a surface removes all its views, and one step back restores them', async () => {
  const [shop, offer] = [plain(), plain()];
  const { actions, shown } = navigationOf({ 'shop/views/overlay': shop, 'offer/views/overlay': offer });
  await actions.open(shop.link());
  await actions.push(offer.link());
  expect(shown('overlay')).toBe('overlay:shop overlay:offer');
  actions.close('overlay');
  actions.close('overlay');
  expect(shown('overlay')).toBe('');
  await actions.back();
  expect(shown('overlay')).toBe('overlay:shop overlay:offer');
});

test('a view that closes late doesn’t close one opened in the meantime', async () => {
  const held = heldLoader();
  const [closing, next] = [plain(), declareEntrypoint({ loader: held.loader })];
  const { actions, shown } = navigationOf({
    'closing/views/workspace': closing,
    'next/views/workspace': next,
  });
  await actions.open(closing.link());
  const opened = actions.open(next.link());
  await vi.waitUntil(() => held.ends.length === 1);
  actions.leave(closing.link());
  expect(shown()).toBe('');
  held.ends[0]?.({ kind: 'value' });
  expect([await opened, shown()]).toEqual([true, 'workspace:next']);
  actions.leave(closing.link());
  expect(shown()).toBe('workspace:next');
});

test('a view that becomes unavailable closes, and going back skips it', async () => {
  let isOn = true;
  const [gated, free] = [declareEntrypoint({ availability: () => isOn }), plain()];
  const { actions, shown } = navigationOf({ 'gated/views/workspace': gated, 'free/views/workspace': free });
  for (const view of [gated, free, gated]) await actions.open(view.link());
  isOn = false;
  actions.closeUnavailable();
  expect([shown(), await actions.open(gated.link()), await actions.back(), shown()]).toEqual([
    '',
    false,
    true,
    'workspace:free',
  ]);
  expect([await actions.back(), shown(), await actions.back()]).toEqual([true, '', false]);
});

test('an unavailable view closes with a transition only while transitions are on', async () => {
  let isOn = true;
  const gated = declareEntrypoint({ availability: () => isOn });
  const { actions, store, runtime } = navigationOf({ 'gated/views/workspace': gated });
  const closings: string[] = [];
  for (const hasTransitions of [true, false]) {
    isOn = true;
    await actions.open(gated.link());
    isOn = false;
    runtime.transitions.isOn = hasTransitions;
    const stop = store.subscribe((update) => {
      if (update.kind === 'transition' || update.command.kind === 'close') closings.push(update.kind);
    });
    actions.closeUnavailable();
    stop();
  }
  expect(closings).toEqual(['transition', 'default']);
});

test('the next account can’t go back to what the last one had open', async () => {
  const [a, b] = [plain(), plain()];
  const { actions, shown } = navigationOf({ 'a/views/workspace': a, 'b/views/workspace': b });
  for (const view of [a, b, a]) await actions.open(view.link());
  await actions.back();
  actions.forgetOthers();
  expect([await actions.back(), await actions.forward(), shown()]).toEqual([false, false, 'workspace:b']);
});

test('a view opened while going back is opened on top of the destination', async () => {
  const held = heldLoader();
  const [slow, next, help] = [declareEntrypoint({ loader: held.loader }), plain(), plain()];
  const { actions, shown } = navigationOf({
    'slow/views/workspace': slow,
    'next/views/workspace': next,
    'help/views/overlay': help,
  });
  const opening = actions.open(slow.link());
  await vi.waitFor(() => held.ends[0]!({ kind: 'value' }));
  await opening;
  await actions.open(next.link());
  const goingBack = actions.back();
  await actions.open(help.link());
  expect([shown(), shown('overlay')]).toEqual(['workspace:slow', 'overlay:help']);
  held.ends[1]?.({ kind: 'value' });
  expect(await goingBack).toBe(false);

  await actions.open(next.link());
  const goingBackAgain = actions.back();
  await actions.open(next.link());
  held.ends[2]?.({ kind: 'value' });
  expect([await goingBackAgain, shown()]).toEqual([false, 'workspace:next']);
});

test('the view for an empty window appears and disappears with its availability', () => {
  let isOn = false;
  const start = declareEntrypoint({ index: true, availability: () => isOn });
  const { actions, shown } = navigationOf({ 'start/views/workspace': start });
  const seen = [true, false].map((next) => {
    isOn = next;
    actions.closeUnavailable();
    return shown();
  });
  expect(seen).toEqual(['workspace:start', '']);
});

test('after a restart, the same views are open, except those that no longer exist', async () => {
  const declare = () => ({
    'a/views/workspace': plain(),
    'b/views/overlay': plain(),
    'c/views/workspace': plain(),
  });
  const before = declare();
  const { actions } = navigationOf(before);
  for (const view of Object.values(before)) await actions.open(view.link());
  const saved: unknown = JSON.parse(JSON.stringify(actions.saved()));

  const { 'c/views/workspace': _, ...left } = declare();
  const next = navigationOf(left);
  expect(await next.actions.restore(saved)).toBe(true);
  expect([next.shown(), next.shown('overlay')]).toEqual(['', 'overlay:b']);
  await next.actions.back();
  expect([next.shown(), next.shown('overlay')]).toEqual(['workspace:a', 'overlay:b']);
  expect(await navigationOf(declare()).actions.restore({ entries: [{ surfaces: 4 }, 'x'], index: 'y' })).toBe(
    true,
  );
});

test('a following surface restores what was open beside each view', async () => {
  const chat = declareEntrypoint({ params: rpcString() });
  const [files, notes] = [plain(), plain()];
  const folders = { 'chat/views/workspace': chat, 'files/views/aside': files, 'notes/views/aside': notes };
  const surfaces = declareSurfaces(
    { workspace: 'single', aside: 'stack' },
    { follow: { aside: 'workspace' } },
  );
  const follow = { aside: (link: EntrypointLink | null) => (link?.params as string | undefined) ?? null };
  expect(() => navigationOf(folders, { surfaces })).toThrow('needs a follow.aside key mapper');
  const wrong = { ...follow, workspace: follow.aside };
  expect(() => navigationOf(folders, { surfaces, navigation: { follow: wrong } })).toThrow('does not follow');

  const { actions, shown } = navigationOf(folders, { surfaces, navigation: { follow } });
  await actions.open(chat.link('x'));
  await actions.open(files.link());
  await actions.open(chat.link('y'));
  expect(shown('aside')).toBe('');
  await actions.open(notes.link());
  await actions.open(chat.link('x'));
  expect(shown('aside')).toBe('aside:files');
  await actions.back();
  expect([shown(), shown('aside')]).toEqual(['workspace:chat?"y"', 'aside:notes']);
});
