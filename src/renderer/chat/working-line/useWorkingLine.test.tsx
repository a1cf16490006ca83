// @vitest-environment happy-dom
import { act } from 'react';
import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { Client } from '../../client/client.ts';
import { type AgentRow, blankRow } from '../../client/roster/agentRow.ts';
import { EMPTY_ROSTER } from '../../client/roster/rosterSnapshot.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { prompt, reply, toolCall } from '../rows/testing/sampleEntries.ts';
import { useWorkingLine } from './useWorkingLine.tsx';

async function open(chat: AgentRow, members: AgentRow[] = []) {
  const clock = createManualClock();
  const agentsById = new Map([chat, ...members].map((row) => [row.id, row]));
  const launcher = { snapshots: createCell({ startingAgentId: null }) };
  const snapshots = createCell({ ...EMPTY_ROSTER, agentsById });
  const client = { clock, launcher, roster: { snapshots }, displayedRoster: snapshots };
  const Line = (newest: { last: TranscriptEntry; installGeneration: number }) =>
    useWorkingLine(chat.id, '', newest, null) ? 'at work' : 'nothing';
  const line = (last: TranscriptEntry, installGeneration = 1) => (
    <TambClientProvider client={client as unknown as Client}>
      <Line last={last} installGeneration={installGeneration} />
    </TambClientProvider>
  );
  const { container, render } = await mount(line(prompt('a')));
  const after = async (last: TranscriptEntry, installGeneration?: number) => {
    await render(line(last, installGeneration));
    return container.textContent;
  };
  return { clock, container, after };
}

test('a reply replaces the working line, which comes back only if the Bot works on', async () => {
  const { clock, container, after } = await open({ ...blankRow('b'), isRunning: true });
  expect(await after(reply('r', { streaming: true }, ''))).toBe('at work');
  expect(await after(reply('r', { streaming: true }))).toBe('nothing');
  await act(() => clock.advance(5000));
  expect(await after(reply('r'))).toBe('nothing');
  await act(() => clock.advance(1000));
  expect(container.textContent).toBe('at work');
  // The computer's clock was an hour fast, and has been set.
  clock.setNow(clock.now() - 3_600_000);
  expect(await after(reply('r'))).toBe('at work');

  expect(await after(reply('s'))).toBe('nothing');
  expect(await after(toolCall('t'))).toBe('at work');
  // A reply from a new read may be old, so the line stays.
  expect(await after(reply('u'), 2)).toBe('at work');
});

test('in a group, the line stays while one member works on, even if another has spoken', async () => {
  const group = { ...blankRow('g'), isGroup: true, memberIds: ['b', 'c'], isRunning: true };
  const { after } = await open({ ...group, activeGroupMemberId: 'c' }, [blankRow('b'), blankRow('c')]);
  expect(await after(reply('r', { author: { id: 'b' } }))).toBe('at work');
  expect(await after(reply('s', { author: { id: 'c' } }))).toBe('nothing');
});
