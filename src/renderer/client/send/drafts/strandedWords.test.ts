import { expect, test } from 'vitest';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { createAlertStore } from '../../notices/alert.ts';
import type { AccessLoss } from '../../notices/noticesModule.ts';
import { createNotice } from '../../notices/notice.ts';
import { createTestRoster, serverBot, teamBot } from '../../roster/testing/testRoster.ts';
import { createStrandedWords } from './strandedWords.ts';

test.each([
  [
    'a teammate’s Bot that was written to',
    'theirs',
    'Half a thought',
    ['theirs is no longer among your Bots', undefined],
  ],
  ['a teammate’s Bot that was only read', 'theirs', '', [undefined, 'access']],
  ['a Bot of one’s own, deleted elsewhere', 'own', '', [undefined, undefined]],
])('what is told when the open Bot is taken away: %s', async (_, open, prompt, told) => {
  const { roster, clock, start, answer, listServer } = createTestRoster(createManualClock());
  const alert = createAlertStore();
  const accessLossNotice = createNotice<AccessLoss>('access-loss');
  createStrandedWords({
    clock,
    alert,
    accessLossNotice,
    roster,
    drafts: { snapshotsFor: () => ({ get: () => ({ draft: { prompt } }) }) } as never,
    selection: { readCurrentAgentId: () => open, readCurrentSessionId: () => 'main' },
  });
  await start({ server: [serverBot('own'), serverBot('left')], team: [teamBot('theirs')] });
  roster.refresh();
  await listServer([serverBot('left')]);
  await answer('listOrvoBotTeamAgents', []);
  expect([alert.shown.get()?.request.title, accessLossNotice.snapshots.get()?.what]).toEqual(told);
});

test('words refused by a Bot can still be copied once the list shows that the Bot is gone', async () => {
  const { roster, clock, start, answer, listServer } = createTestRoster(createManualClock());
  const alert = createAlertStore();
  const { offer } = createStrandedWords({
    clock,
    alert,
    accessLossNotice: createNotice<AccessLoss>('access-loss'),
    roster,
    drafts: { snapshotsFor: () => ({ get: () => ({ draft: null }) }) } as never,
    selection: { readCurrentAgentId: () => 'own', readCurrentSessionId: () => 'main' },
  });
  await start({ server: [serverBot('own'), serverBot('left')] });
  offer({ agentId: 'own', words: 'Written offline' });
  offer({ agentId: 'left', words: 'Too long' });
  roster.refresh();
  await listServer([serverBot('left')]);
  await answer('listOrvoBotTeamAgents', []);
  expect(alert.shown.get()?.request.title).toBe('own is no longer among your Bots');
});
