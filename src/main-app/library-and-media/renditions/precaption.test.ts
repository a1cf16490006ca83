import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createStagedImagePrecaption } from './precaption.ts';

test.each([
  ['is cancelled when the picture is removed', false, true],
  ['stays when the picture was sent before its removal', true, false],
])('only the latest request for a picture goes out, and %s', async (_, isSent, isAborted) => {
  const folder = mkdtempSync(join(tmpdir(), 'precaption-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = join(folder, 'a.png');
  writeFileSync(path, 'pixels');
  const clock = createManualClock();
  const started: [string, AbortSignal][] = [];
  const precaption = createStagedImagePrecaption({
    clock,
    localStagedPath: (given) => given,
    start: ({ draftText }, signal) => new Promise(() => started.push([draftText, signal])),
    onFailure: expect.fail,
  });
  for (const draftText of ['Wh', 'What'])
    precaption.schedule({ path, draftText, agentId: 'a', priorUserMessages: [] });
  await clock.advance(1000);
  await vi.waitUntil(() => started.length > 0);
  if (isSent) precaption.commit(path);
  precaption.cancel(path);
  expect(started.map(([text, { aborted }]) => [text, aborted])).toEqual([['What', isAborted]]);
});
