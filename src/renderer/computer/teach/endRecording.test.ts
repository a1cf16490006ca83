import { expect, test, vi } from 'vitest';
import { createAlertStore } from '../../client/notices/alert.ts';
import type { Client } from '../../client/client.ts';
import { endRecording } from './endRecording.ts';

test('a recording is discarded only after confirmation', async () => {
  const alert = createAlertStore();
  const stop = vi.fn(async () => {});
  const client = { alert, teachRecording: { stop } } as unknown as Client;
  for (const isMeant of [false, true]) {
    const ending = endRecording(client, 'bot', 'discard');
    expect(stop).not.toHaveBeenCalled();
    alert.shown.get()?.answer(isMeant);
    await ending;
  }
  expect(stop.mock.calls).toEqual([['bot', { save: false }]]);
});
