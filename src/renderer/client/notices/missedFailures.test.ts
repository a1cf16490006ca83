import { expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';
import { turnTrayId } from './trays.ts';

test('a failure reported while nobody listened shows once, but not if it is older or was dismissed', async () => {
  const host = createTestHost();
  const { agentId, answers, tell } = host.coordinatorOf('ada');
  answers.listAgents = () => [{ id: agentId, name: 'Ada', isActive: true, harness: 'temporal' }];
  const { client } = await openTestClient(host, realClock);
  await vi.waitUntil(() => client.roster.snapshots.get().hasCompleteRoster);
  await client.selection.waitForReady(agentId);

  const send = async (prompt: string) => {
    await client.sendJournal.sendPrompt({ agentId, prompt });
    const chat = client.transcript.snapshotsFor(agentId);
    await vi.waitUntil(() => chat.get().sendStates.size === 0);
    return chat.get().entries.at(-1)!.clientNonce!;
  };
  /** What a new watch says of the Bot's last turn. */
  const settle = async (turnId: string, clientNonce: string) => {
    const lastTurnSettlement = { turnId, clientNonce, outcome: 'failed', settledAtMs: 7 };
    const idle = { isRunning: false, isRunningTurn: false, isComposingMessage: false, isRetrying: false };
    tell('server-agent-state', {
      agentId,
      live: { ...idle, awaitingUserResponse: null, lastTurnSettlement },
    });
    await vi.waitUntil(() => client.roster.agentNow(agentId)?.lastTurnSettlement?.turnId === turnId);
    return client.trays.turnFailures.get();
  };
  expect(await settle('before', 'of an earlier page')).toEqual([]);

  const missed = { agentId, sessionId: '', turnId: 'missed', failedAtMs: 7 };
  expect(await settle('missed', await send('one'))).toMatchObject([missed]);
  await client.trays.dismiss(turnTrayId(missed));

  const heard = await send('two');
  expect(client.trays.turnFailures.get()).toEqual([]);
  const failure = { agentId, sessionId: '', turnId: 'heard', summary: 'Why', failedAtMs: 8 };
  tell('turn-failed', { ...failure, code: 'internal' });
  expect(await settle('heard', heard)).toMatchObject([failure]);
});
