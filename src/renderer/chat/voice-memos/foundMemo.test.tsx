import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import type { Client } from '../../client/client.ts';
import { createClientPersistence } from '../../client/persistence/persistenceStore.ts';
import { createSliceRegistry } from '../../client/persistence/sliceRegistry.ts';
import { memoKeyOf } from '../../client/speech/playback/readAloud.ts';
import { createVoiceMemos } from '../../client/speech/playback/voiceMemos.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { createHostCalls } from '../../client/transport/hostCalls.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { prompt } from '../rows/testing/sampleEntries.ts';
import { useFoundMemo } from './useFoundMemo.ts';

function Find({ hitIn }: { hitIn?: string }) {
  useFoundMemo('bot', hitIn === undefined ? undefined : prompt(hitIn, { clientNonce: hitIn }));
  return null;
}

test('find opens the memo that its hit is in, and leaves open what the user had opened', async () => {
  const store = createClientPersistence(createHostCalls(createTestHost().bridge.edge));
  const voiceMemos = createVoiceMemos(createSliceRegistry({ store, report() {} }));
  const at = (hitIn?: string) => (
    <TambClientProvider client={{ voiceMemos } as Client}>
      <Find {...(hitIn !== undefined && { hitIn })} />
    </TambClientProvider>
  );
  const { render } = await mount(at());
  for (const nonce of ['spoken', 'opened']) voiceMemos.noteMemo(nonce, { durationMs: 1, peaks: [] });
  voiceMemos.revealTranscript(memoKeyOf('bot', 'opened'));

  const openMemos: string[][] = [];
  for (const hitIn of ['spoken', 'opened', 'typed', undefined]) {
    await render(at(hitIn));
    openMemos.push([...voiceMemos.snapshots.get().transcripts].map((key) => JSON.parse(key)[1]));
  }
  expect(openMemos).toEqual([['opened', 'spoken'], ['opened'], ['opened'], ['opened']]);
});
