import { expect, test, vi } from 'vitest';
import { RENDERER_ALIVE_CHANNEL } from '../../contracts/bridges/pageChannels.ts';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { appDocumentUrl } from './appAddresses.ts';
import { createBlankWindowWatchdog } from './blankWindowWatchdog.ts';
import { watchStaleArchive } from './staleArchiveWatch.ts';

const document = appDocumentUrl('main');

function open() {
  const { runtime, page, system, settled } = createRuntimeDouble();
  const window = runtime.windows.open({ title: 'Main', content: { width: 800, height: 600 }, page: {} });
  return { runtime, window, hands: page(window.page), system, settled };
}

function watchForBlank() {
  const opened = open();
  const { runtime, window, hands, settled } = opened;
  const clock = createManualClock();
  const report = vi.fn();
  createBlankWindowWatchdog({
    life: runtime.life,
    power: runtime.system.power,
    channels: runtime.channels,
    report,
    clock,
  }).watch(window);
  const sayAlive = async () => {
    hands.bridge().note(RENDERER_ALIVE_CHANNEL, null);
    await settled();
  };
  const load = () => window.page.load(document).catch(() => {});
  return { ...opened, clock, report, sayAlive, load };
}
type BlankWatch = ReturnType<typeof watchForBlank>;

test.each<[string, (watch: BlankWatch) => Promise<unknown>, number]>([
  ['that never says it is alive', ({ load }) => load(), 1],
  ['that says it is alive before its load ends', async ({ load, sayAlive }) => (await sayAlive(), load()), 0],
  ['that says it is alive later', async ({ load, sayAlive }) => (await load(), sayAlive()), 0],
  ['that failed to load', ({ hands, load }) => (hands.failWith(-105), load()), 0],
  ['that died', async ({ hands, load, settled }) => (await load(), hands.crash(), settled()), 0],
  [
    'whose window closed',
    async ({ window, load, settled }) => (await load(), window.destroy(), settled()),
    0,
  ],
  ['of an app that quits', async ({ runtime, load }) => (await load(), runtime.life.quit()), 0],
])('a page %s is reported as blank $2 times', async (_, happen, reports) => {
  const watch = watchForBlank();
  await happen(watch);
  await watch.clock.advance(60_000);
  expect(watch.report).toHaveBeenCalledTimes(reports);
});

test('sleep doesn’t count: after it, the page gets its whole time again', async () => {
  const { clock, load, report, settled, system } = watchForBlank();
  await load();
  await clock.advance(19_000);
  system.power('suspend');
  await settled();
  await clock.advance(60_000);
  system.power('resume');
  await settled();
  await clock.advance(19_000);
  expect(report).not.toHaveBeenCalled();
  await clock.advance(1000);
  expect(report).toHaveBeenCalledOnce();
});

function watchArchive() {
  const opened = open();
  const disk = { identity: 'one' };
  const relaunch = vi.fn();
  const watch = watchStaleArchive({
    documentUrl: document,
    readArchiveIdentity: () => disk.identity,
    relaunch,
  });
  watch.watch(opened.window.page);
  return { ...opened, disk, relaunch, watch };
}

test('a page that would load from replaced files relaunches the app instead, once', async () => {
  const { disk, hands, relaunch, watch, window } = watchArchive();
  await window.page.load(document);
  expect(hands.follow(document)).toBe(true);
  watch.reload(window.page);
  expect(relaunch).not.toHaveBeenCalled();

  disk.identity = 'two';
  expect(hands.follow(document)).toBe(false);
  watch.reload(window.page);
  expect(relaunch).toHaveBeenCalledOnce();
});

test.each([
  ['after it once loaded', true, -105, 1],
  ['at the first load', false, -105, 0],
  ['because the load was given up', true, -3, 0],
])('a document that fails %s relaunches the app $3 times', async (_, hasLoaded, code, relaunches) => {
  const { hands, relaunch, window } = watchArchive();
  if (hasLoaded) await window.page.load(document);
  hands.failWith(code);
  await expect(window.page.load(document)).rejects.toThrow();
  expect(relaunch).toHaveBeenCalledTimes(relaunches);
});
