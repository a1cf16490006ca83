import { expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import type { UpdateStatus } from '../../../contracts/host/updateStatus.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { testUpdateStatus } from '../testing/testUpdateStatus.ts';

async function openUpdates(first: UpdateStatus['state']) {
  const host = createTestHost();
  const reports: unknown[] = [];
  Object.assign(host.handlers, {
    getUpdateStatus: () => testUpdateStatus(first),
    reportUpdatePrompt: (report: unknown) => void reports.push(report),
  });
  const { client } = await openTestClient(host, realClock);
  return { host, reports, client };
}

test('a restart from the menu reaches the page once, also when it came before the page listened', async () => {
  const { host, client } = await openUpdates({ type: 'ready', version: '1.19.0' });
  const confirmations: (() => void)[] = [];
  Object.assign(host.handlers, {
    getPendingRestartToUpdate: () => ({ version: '1.19.0' }),
    confirmRestartToUpdate: () => new Promise<void>((confirm) => confirmations.push(confirm)),
  });
  const { updateStatus } = await client.updates.preload();
  const heard = vi.fn();
  updateStatus.subscribeRestartToUpdate(heard);
  await vi.waitUntil(() => confirmations.length > 0, { interval: 1 });
  host.emit('restart-to-update', { version: '1.19.0' });
  await vi.waitFor(() => expect(heard).toHaveBeenCalledOnce());
  // Once the host has the confirmation, the same request counts as a new one.
  confirmations[0]?.();
  await vi.waitFor(() => {
    host.emit('restart-to-update', { version: '1.19.0' });
    expect(heard).toHaveBeenCalledTimes(2);
  });
});

test('a pushed status is shown unless it has an unknown form, and a failed write reads anew', async () => {
  const { host, client } = await openUpdates({ type: 'idle' });
  const { updateStatus } = await client.updates.preload();
  const shown = () => {
    const state = updateStatus.snapshots.get();
    return state.status === 'ready' ? state.value.state.type : state.status;
  };
  await vi.waitUntil(() => shown() === 'idle', { interval: 1 });
  host.emit('update-status-changed', testUpdateStatus({ type: 'checking' }));
  expect(shown()).toBe('checking');
  const noise = vi.spyOn(console, 'error').mockImplementation(() => {});
  host.emit('update-status-changed', { ...testUpdateStatus({ type: 'idle' }), state: { type: 'melting' } });
  expect(shown()).toBe('checking');
  noise.mockRestore();
  await expect(updateStatus.setTrack('nightly')).rejects.toThrow();
  await vi.waitUntil(() => shown() === 'idle', { interval: 1 });
});

test('each prompt is reported as seen once, and each click', async () => {
  const { reports, client } = await openUpdates({ type: 'idle' });
  const { updatePrompt } = await client.updates.preload();
  const pill = { surface: 'footer_pill', kind: 'progress', targetVersion: '1.19.0' } as const;
  updatePrompt.reportShown(pill);
  updatePrompt.reportShown(pill);
  updatePrompt.reportShown({ ...pill, kind: 'ready' });
  updatePrompt.reportAction({ ...pill, action: 'clicked' });
  updatePrompt.reportAction({ ...pill, action: 'clicked' });
  updatePrompt.reportPaletteShown({ type: 'disabled', reason: 'lab-build' });
  updatePrompt.reportPaletteShown(undefined);
  await vi.waitFor(() =>
    expect(reports).toEqual([
      { ...pill, action: 'shown' },
      { ...pill, action: 'shown', kind: 'ready' },
      { ...pill, action: 'clicked' },
      { ...pill, action: 'clicked' },
      { surface: 'palette', action: 'shown', kind: 'check' },
    ]),
  );
});
