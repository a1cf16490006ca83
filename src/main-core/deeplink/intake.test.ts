import { expect, test, vi } from 'vitest';
import { createRuntimeDouble } from '../../desktop-runtime/double/runtimeDouble.ts';
import { type AppLink, appLinks } from '../../foundation/deeplink/appLinks.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { attachDeepLinkIntake, type LinkOutcome } from './intake.ts';

const agent = (id: string | number) => `orvobot://app/v1/agent?id=${id}`;
const page = { title: 'Chats', content: { width: 800, height: 600 }, page: {} };

function start({ argv = [] as string[], isPrimaryInstance = true } = {}) {
  const double = createRuntimeDouble({
    facts: { isPackaged: true, program: '/opt/app', entryArgs: ['main.js'] },
  });
  const { life, facts, windows } = double.runtime;
  const clock = createManualClock();
  const emitted: AppLink[] = [];
  const outcomes: LinkOutcome[] = [];
  const focus = vi.fn();
  const intake = attachDeepLinkIntake(life, facts, {
    surface: appLinks,
    isPrimaryInstance,
    emit: (link) => void emitted.push(link),
    focus,
    onOutcome: (outcome) => void outcomes.push(outcome),
    argv,
    registerProtocolClient: true,
    clock,
  });
  const window = windows.open(page);
  return {
    ...double,
    life,
    clock,
    intake,
    focus,
    outcomes,
    window,
    hands: double.page(window.page),
    opened: () => emitted.splice(0).map((link) => ('id' in link ? link.id : link.route)),
  };
}

test.each([
  ['by the first start', (link: string) => start({ argv: ['--flag', link] })],
  [
    'by a later start',
    async (link: string) => {
      const app = start();
      app.system.secondStart(['--', link]);
      await app.settled();
      return app;
    },
  ],
  [
    'by the system',
    (link: string) => {
      const app = start();
      app.life.raiseLink(link);
      return app;
    },
  ],
])('an invite opened %s waits for the page, with its token', async (_road, open) => {
  const app = await open('tamb://app/v1/agent-invite?id=ada#s3%2Fcret');
  expect(app.intake.hasPendingActivation()).toBe(true);
  expect(app.opened()).toEqual([]);

  app.intake.rendererAnnounced();
  expect(app.opened()).toEqual(['ada']);
  expect(app.outcomes).toEqual([]);
  expect(app.focus).toHaveBeenCalledOnce();
});

test('a flood of links is limited, and repeats count once', async () => {
  const { clock, intake, life, opened, outcomes } = start();
  const open = (count: number) => {
    for (let id = 1; id <= count; id++) life.raiseLink(agent(id));
    return outcomes.splice(0).map(({ reason }) => reason);
  };
  const sixteen = Array.from({ length: 16 }, (_, index) => String(index + 1));

  expect(open(17)).toEqual(['queue-full']);
  expect(open(1)).toEqual(['duplicate']);
  intake.rendererAnnounced();
  expect(opened()).toEqual(sixteen);

  await clock.advance(2000);
  expect(open(1)).toEqual(['duplicate']);
  await clock.advance(1);
  expect(open(17)).toEqual(['rate-limited']);
  expect(opened()).toEqual(sixteen);
});

test('links wait while the page is away, and come again after a reload', async () => {
  const { hands, intake, life, opened, settled, window } = start();
  intake.watchRenderer(window.page);
  await window.page.load('https://app.tamb.invalid/');
  life.raiseLink(agent('ada'));
  expect(opened()).toEqual([]);
  intake.rendererAnnounced();
  expect(opened()).toEqual(['ada']);

  intake.rendererAnnounced(false);
  life.raiseLink(agent('signed-out'));
  expect(opened()).toEqual([]);
  intake.rendererAnnounced();
  expect(opened()).toEqual(['signed-out']);

  hands.moveWithin('https://app.tamb.invalid/#chat');
  await settled();
  life.raiseLink(agent('bo'));
  expect(opened()).toEqual(['bo']);

  window.page.reload();
  await settled();
  life.raiseLink(agent('ada'));
  expect(opened()).toEqual([]);
  intake.rendererAnnounced();
  expect(opened()).toEqual(['ada']);

  hands.crash();
  await settled();
  life.raiseLink(agent('cleo'));
  expect(opened()).toEqual([]);
});

test('a page can still take links after a load was given up', async () => {
  const { hands, intake, life, opened, window } = start();
  intake.watchRenderer(window.page);
  await window.page.load('https://app.tamb.invalid/');
  intake.rendererAnnounced();

  hands.failWith(-3);
  await expect(window.page.load('https://elsewhere.example/')).rejects.toThrow();
  life.raiseLink(agent('ada'));
  expect(opened()).toEqual(['ada']);
});

test('a later start without a link brings the app forward, and a bad link says why it was refused', async () => {
  const { focus, outcomes, settled, system } = start();
  system.secondStart(['--quiet']);
  await settled();
  expect(focus).toHaveBeenCalledOnce();

  system.secondStart(['orvobot://app/v1/agent?id=..']);
  await settled();
  expect(focus).toHaveBeenCalledOnce();
  expect(outcomes).toEqual([{ outcome: 'rejected', reason: 'param-invalid', source: 'second-instance' }]);
});

test('a link brings the app forward also when it waits already, or belongs to a later version', async () => {
  const { clock, focus, life } = start();
  const raises = async (link: string) => {
    await clock.advance(2001);
    focus.mockClear();
    life.raiseLink(link);
    life.raiseLink(link);
    return focus.mock.calls.length;
  };
  expect(await raises(agent('ada'))).toBe(1);
  expect(await raises(agent('ada'))).toBe(1);
  expect(await raises('orvobot://app/v2/agent?id=ada')).toBe(1);
  expect(await raises(agent('..'))).toBe(0);
});

test('only the primary instance takes links and registers for them', async () => {
  const primary = start();
  const other = start({ isPrimaryInstance: false, argv: [agent('ada')] });
  other.life.raiseLink(agent('bo'));
  await Promise.all([primary.settled(), other.settled()]);

  expect(primary.seen.schemeHandlers).toEqual({
    orvobot: ['/opt/app', 'main.js', '--'],
    tamb: ['/opt/app', 'main.js', '--'],
  });
  expect(other.seen.schemeHandlers).toEqual({});
  expect(other.intake.hasPendingActivation()).toBe(false);

  primary.intake.dispose();
  primary.life.raiseLink(agent('ada'));
  expect(primary.intake.hasPendingActivation()).toBe(false);
});
