import { useEffect } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createPassiveEffectTimer } from './passiveEffects.ts';
import { type Fiber, isFiber } from './fibers.ts';

/** The root's fiber, as React's developer tools get it. */
function treeOf(container: Element): Fiber {
  const key = Object.keys(container).find((name) => name.startsWith('__reactContainer$'))!;
  const tree = (container as unknown as Record<string, { stateNode: { current: unknown } }>)[key]!.stateNode
    .current;
  if (!isFiber(tree)) throw new Error('React keeps its tree elsewhere');
  return tree;
}

test('an effect is timed only once, and it and its cleanup run as usual', async () => {
  let now = 0;
  const note = vi.fn();
  const timeEffects = createPassiveEffectTimer({ fiberCap: 100, now: () => now, note });
  const runs: string[] = [];
  const Work = ({ of }: { of: string }) => {
    useEffect(() => {
      now += 7;
      runs.push(`begin ${of}`);
      return () => void runs.push(`end ${of}`);
    }, [of]);
    return null;
  };
  const { container, unmount } = await mount(<Work of="a" />);
  onTestFinished(unmount);
  // Runs the effect stored in the tree, as React does when it shows something hidden again.
  const tree = treeOf(container);
  timeEffects(tree);
  timeEffects(tree);
  const { updateQueue } = findWork(tree, Work);
  const effect = (updateQueue as { lastEffect: { create(): () => void } }).lastEffect;
  const end = effect.create();
  end();
  effect.create();
  expect(runs).toEqual(['begin a', 'begin a', 'end a', 'begin a']);
  expect(note.mock.calls.map(([fiber, startMs, endMs]) => [fiber.type, endMs - startMs])).toEqual([
    [Work, 7],
  ]);
});

function findWork(fiber: Fiber, type: unknown): Fiber {
  let found: Fiber | null = fiber;
  while (found && found.type !== type) found = found.child;
  return found!;
}
