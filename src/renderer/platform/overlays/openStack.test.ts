import { expect, onTestFinished, test } from 'vitest';
import { createOverlayGroup, createOverlayStackEntry, type OverlayGroup } from './openStack.ts';

function open(group?: OverlayGroup) {
  const entry = createOverlayStackEntry(group);
  entry.declareOpen(true);
  const disarm = entry.arm();
  onTestFinished(disarm);
  return { ...entry, disarm };
}

test('an overlay is on the stack only while it is both mounted and open', () => {
  const below = open();
  const entry = createOverlayStackEntry();
  entry.declareOpen(true);
  expect(below.isTop()).toBe(true);
  const disarm = entry.arm();
  expect([below.isTop(), entry.isTop()]).toEqual([false, true]);
  entry.declareOpen(false);
  expect(below.isTop()).toBe(true);
  entry.declareOpen(true);
  disarm();
  expect([below.isTop(), entry.isTop()]).toEqual([true, false]);
});

test('raising brings an overlay above its group, not above a menu that opened later', () => {
  const group = createOverlayGroup();
  const [first, second] = [open(group), open(group)];
  const menu = open();
  first.raise();
  expect(menu.isTop()).toBe(true);
  menu.disarm();
  expect(first.isTop()).toBe(true);
  second.raise();
  expect(second.isTop()).toBe(true);
});

test('in a group, the overlay opened last is on top, even if it was mounted first', () => {
  const group = createOverlayGroup();
  const first = createOverlayStackEntry(group);
  first.declareOpen(true);
  const second = open(group);
  onTestFinished(first.arm());
  expect(second.isTop()).toBe(true);
});
