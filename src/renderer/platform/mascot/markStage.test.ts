import { expect, test, vi } from 'vitest';
import { createMarkStage } from './markStage.ts';

test('a row is notified when its own mark is held or becomes available, not about other marks', () => {
  const { stage, acceptStageableIds } = createMarkStage({
    initialStageableIds: new Set(['wren']),
    setHeldFacts() {},
    setHeldStates() {},
    setEmphasizedIds() {},
    setClaimedIds() {},
  });
  const [wren, moss] = [vi.fn(), vi.fn()];
  stage.subscribeMarkSource('wren', wren);
  stage.subscribeMarkSource('moss', moss);
  stage.commands.holdMarkState('wren', 'happy');
  expect([stage.isHeld('wren'), wren.mock.calls.length]).toEqual([true, 1]);
  stage.commands.releaseMarkState('wren');
  expect([stage.isHeld('wren'), wren.mock.calls.length, moss.mock.calls.length]).toEqual([false, 2, 0]);
  acceptStageableIds(new Set(['wren', 'moss']));
  expect([wren.mock.calls.length, moss.mock.calls.length]).toEqual([2, 1]);
});
