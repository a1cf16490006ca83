import { expect, test, vi } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import type { Client } from '../../client/client.ts';
import { memoKeyOf, type Playback } from '../../client/speech/playback/readAloud.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import {
  type TranscriptInteractions,
  TranscriptInteractionsProvider,
} from '../entry-views/pieces/TranscriptInteractions.tsx';
import { prompt } from '../rows/testing/sampleEntries.ts';
import { useVoiceMemo } from './useVoiceMemo.ts';

const Memo = ({ id }: { id: string }) => {
  const memo = useVoiceMemo(prompt(id), id, { isOwn: true });
  return <button type="button" onClick={() => memo.seek(500)} />;
};

test('a press on a memo’s waveform never moves the playback of another memo', async () => {
  const playback: Playback = {
    memoKey: memoKeyOf('bot', 'played'),
    status: 'playing',
    positionMs: 0,
    durationMs: 1000,
    segments: [],
  };
  const seek = vi.fn();
  const client = {
    voiceMemoPlayer: { snapshots: createCell<Playback | null>(playback), seek },
    voiceMemos: { snapshots: createCell({ transcripts: new Set() }) },
    voiceCalls: { snapshots: createCell(null) },
  } as unknown as Client;
  const { container } = await mount(
    <TambClientProvider client={client}>
      <TranscriptInteractionsProvider interactions={{ agentId: 'bot' } as TranscriptInteractions}>
        <Memo id="other" />
        <Memo id="played" />
      </TranscriptInteractionsProvider>
    </TambClientProvider>,
  );
  const [other, played] = container.querySelectorAll('button');
  other!.click();
  expect(seek).not.toHaveBeenCalled();
  played!.click();
  expect(seek).toHaveBeenCalledWith(500);
});
