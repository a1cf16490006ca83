import { expect, test } from 'vitest';
import type { UpdateRestart, UpdateStatus } from '../../contracts/host/updateStatus.ts';
import { createCell } from '../../foundation/resources/cell.ts';
import { testUpdateStatus } from '../client/testing/testUpdateStatus.ts';
import type { ConfirmSpec } from '../platform/app-kit/dialog/ask.ts';
import { fileCommandOf, packageManagerLayoutOf } from './cover/installCommands.ts';
import { blockerPromptOf } from './promptFacts.ts';
import { restartToUpdateDialog } from './restartToUpdate.tsx';

test('restarting installs the version ready at that moment, or says why it can’t', async () => {
  let status: UpdateStatus = testUpdateStatus({ type: 'ready', version: '1.19.0' });
  let answer: UpdateRestart['status'] = 'requested';
  const listeners = new Set<() => void>();
  const installed: string[] = [];
  const outcomes: unknown[] = [];
  const spec = restartToUpdateDialog({
    version: '1.19.0',
    terms: { snapshots: createCell({ kind: 'seen' as const }), markSeen: async () => {} },
    readUpdateStatus: () => status,
    watchUpdateStatus(fn) {
      listeners.add(fn);
      return () => listeners.delete(fn);
    },
    async quitAndInstall(version) {
      installed.push(version);
      return { status: answer };
    },
    onOutcome: (...outcome) => outcomes.push(outcome),
  });
  let shown: ConfirmSpec = spec;
  const stop = spec.watch?.((next) => (shown = next));
  const move = (state: UpdateStatus['state']) => {
    status = testUpdateStatus(state);
    for (const tell of listeners) tell();
  };
  move({ type: 'idle' });
  expect(shown).toBe(spec);
  move({ type: 'ready', version: '1.20.0' });
  expect(shown.description).toContain('1.20.0');
  expect(await shown.perform?.(null)).toBeNull();
  answer = 'superseded';
  expect(await shown.perform?.(null)).toContain('newer');
  move({ type: 'idle' });
  expect(await shown.perform?.(null)).toContain('ready yet');
  expect(installed).toEqual(['1.20.0', '1.20.0']);
  expect(outcomes).toEqual([['requested', '1.20.0'], ['superseded', '1.20.0'], ['not_ready']]);
  stop?.();
  expect(listeners.size).toBe(0);
});

test.each([
  ['https://x.example/a/orvo-bot_1.19.0_amd64.deb?x=1', 'sudo apt install ./orvo-bot_1.19.0_amd64.deb'],
  ['https://x.example/a;reboot.deb', null],
  ['https://x.example/--force.deb', null],
  ['https://x.example/', null],
  [undefined, null],
])('the install command for the package at %s', (url, command) => {
  expect(fileCommandOf({ kind: 'package', format: 'deb', repository: 'missing', url })).toBe(command);
});

test('for an app installed as a package, the update screen always points to the package manager', () => {
  const manualUpdate = { kind: 'package', format: 'deb', repository: 'present' } as const;
  const status: UpdateStatus = {
    ...testUpdateStatus({ type: 'downloading', version: '1.19.0', progress: null }),
    isBelowMinimumVersion: true,
    manualUpdate,
  };
  expect(blockerPromptOf(status)).toEqual({ kind: 'check' });
  expect(packageManagerLayoutOf(status)?.kind).toBe('command');
  const behind = { ...status, manualUpdate: { ...manualUpdate, isBehind: true } };
  expect(packageManagerLayoutOf(behind)?.kind).toBe('behind');
});
