import { expect, test } from 'vitest';
import { createConnectAppsReadyObserver } from './connectAppsReady.ts';

type Observer = ReturnType<typeof createConnectAppsReadyObserver>;
const settled = { catalogSettled: true, serversSettled: true, failed: false };
const failed = { ...settled, failed: true };

test.for<[of: string, play: (observer: Observer, at: (ms: number) => void) => void, reported: object]>([
  [
    'rows, then their states, then the drawing of those',
    (observer, at) => {
      at(10);
      observer.noteCommit(true);
      at(30);
      observer.observe(settled);
      at(40);
      observer.noteCommit(true);
      observer.observe(failed);
    },
    { outcome: 'settled', rowsShown: true, rowsMs: 10, serversMs: 30 },
  ],
  [
    'closed before the last drawing',
    (observer, at) => {
      observer.observe(settled);
      at(50);
      observer.close();
    },
    { outcome: 'settled', rowsShown: false, rowsMs: 50, serversMs: 0 },
  ],
  [
    'failed before the last drawing',
    (observer) => {
      observer.observe(settled);
      observer.observe(failed);
    },
    { outcome: 'failed', rowsShown: false, rowsMs: 0, serversMs: 0 },
  ],
  [
    'closed early',
    (observer, at) => {
      at(20);
      observer.close();
    },
    { outcome: 'closed_before_settle', rowsShown: false, rowsMs: 20, serversMs: 20 },
  ],
])('reports when connected apps were ready: %s', ([, play, reported]) => {
  let now = 1000;
  const reports: object[] = [];
  const observer = createConnectAppsReadyObserver({
    surface: 'section',
    heldAtOpen: 'ready',
    openedAt: 1000,
    now: () => now,
    report: (record) => reports.push(record),
  });
  play(observer, (ms) => {
    now = 1000 + ms;
  });
  expect(reports).toEqual([
    { kind: 'connect_apps_ready', surface: 'section', heldAtOpen: 'ready', ...reported },
  ]);
});
