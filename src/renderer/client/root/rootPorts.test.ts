import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { ClientModule } from '../clientModule.ts';
import type { RootPorts } from '../rootPorts.ts';
import { handleServerRosterChanged, parseRosterChange } from './rosterChanges.ts';
import { createFocusCatchUp } from './windowFocus.ts';

const moduleWith = (ports: RootPorts, noteWindowFocus = () => {}): ClientModule<object, RootPorts> => ({
  members: {},
  ports,
  lifecycle: { reset() {}, dispose() {}, noteWindowFocus },
});

test('a change of the main Bot covers its role, and tool permissions are read once for two reasons', () => {
  const heard: string[] = [];
  const names = ['mainAgent', 'mainAgentRole', 'autoReview', 'toolPermissions', 'cart'] as const;
  const noteServerField = Object.fromEntries(names.map((name) => [name, () => void heard.push(name)]));
  const change = parseRosterChange({ fields: ['mainAgent', 'jobRole', 'autoReview', 'mcpServers', 'newer'] });
  handleServerRosterChanged([moduleWith({ noteServerField })], change!);
  expect(heard).toEqual(['mainAgent', 'autoReview', 'toolPermissions']);
});

test('returning to the window rereads everything at most once a minute, and only with the gate on', () => {
  const clock = createManualClock();
  const [everyTime, full] = [vi.fn(), vi.fn()];
  let isGateOn = false;
  const focus = createFocusCatchUp({
    modules: [moduleWith({ noteEveryFocus: everyTime }, full)],
    clock,
    isActive: () => true,
    isGateOn: () => isGateOn,
  });
  focus.handleWindowFocus();
  expect([everyTime.mock.calls.length, full.mock.calls.length]).toEqual([1, 0]);
  isGateOn = true;
  focus.noteTeamChanged();
  focus.handleWindowFocus();
  focus.handleWindowFocus();
  expect([everyTime.mock.calls.length, full.mock.calls.length]).toEqual([3, 1]);
  expect(everyTime).toHaveBeenLastCalledWith({ sinceMs: clock.monotonicNow() });
});
