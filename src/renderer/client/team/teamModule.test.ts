import { expect, test, vi } from 'vitest';
import type { TeamFallback } from '../../../contracts/host/teams.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../testing/testClient.ts';
import { createTestHost } from '../testing/testHost.ts';

const fallback: TeamFallback = { fromTeamId: 7, fromTeamName: 'Garden', toTeam: { id: 8, name: 'Kitchen' } };

async function movedFromTeam(canAcknowledge: boolean) {
  const host = createTestHost();
  const acknowledge = vi.fn();
  host.handlers.getMivrenSelectedTeam = () => ({ selectedTeamId: 7, fallback: null });
  if (canAcknowledge) host.handlers.ackMivrenTeamFallback = acknowledge;
  const { client, clock } = await openTestClient(host, createManualClock());
  await clock.advance(0);
  const announce = () =>
    host.emit('mivren-team-changed', { selectedTeamId: 8, fallback: { ...fallback }, kept: false });
  announce();
  announce();
  const acceptAll = async () => {
    const descriptions = [];
    for (let shown; (shown = client.alert.shown.get()) && descriptions.length < 5; await clock.advance(0)) {
      descriptions.push(shown.request.description);
      shown.answer(true);
      shown.close();
    }
    return descriptions;
  };
  return { host, client, acknowledge, acceptAll };
}

test('a move out of a team is told once, however often the host repeats it', async () => {
  const { client, acknowledge, acceptAll } = await movedFromTeam(true);
  expect(await acceptAll()).toEqual([
    'Garden is no longer available in Orvo Bot, so you now work in Kitchen.',
  ]);
  expect(acknowledge.mock.calls).toEqual([[{ notice: fallback }]]);
  expect(client.team.snapshots.get()).toEqual({
    status: 'ready',
    value: { selectedTeamId: 8, fallback: null },
  });
  expect(client.team.previousTeamId.get()).toBe(7);
});

test('a move out of a team is told once more if its acknowledgement fails, and then no more', async () => {
  const { acceptAll } = await movedFromTeam(false);
  expect(await acceptAll()).toHaveLength(2);
});

test('the next account neither sees nor acknowledges a move out of a team', async () => {
  const { host, client, acknowledge, acceptAll } = await movedFromTeam(true);
  host.signIn('bob');
  await vi.waitUntil(() => client.accountSlot.get() === 'bob');
  expect(await acceptAll()).toEqual([]);
  expect(acknowledge).not.toHaveBeenCalled();
});

test('an entry is claimed once, also after a restart, and separately for each account', async () => {
  const host = createTestHost();
  const entry = { agentId: 'bot', entryId: 'e1' };
  const first = await openTestClient(host, createManualClock());
  expect([first.client.entryClaims.claim(entry), first.client.entryClaims.claim(entry)]).toEqual([
    true,
    false,
  ]);
  await first.clock.advance(0);
  const { client, clock } = await openTestClient(host, createManualClock());
  expect(client.entryClaims.claim(entry)).toBe(false);
  host.signIn('bob');
  expect(client.entryClaims.claim(entry)).toBe(false);
  await clock.advance(0);
  expect(client.entryClaims.claim(entry)).toBe(true);
});

test('sharing options for users without a team stay while the teams are read again', async () => {
  const host = createTestHost();
  host.handlers.listMivrenTeamMemberships = () => [];
  const { client } = await openTestClient(host, createManualClock());
  const { snapshots, refresh } = client.teamMemberships;
  await vi.waitFor(() => expect(snapshots.get().status).toBe('ready'));
  const again = refresh();
  expect(snapshots.get().status).toBe('ready');
  await again;
});
