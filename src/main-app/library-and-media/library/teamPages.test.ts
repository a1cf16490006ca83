import { randomUUID } from 'node:crypto';
import { expect, onTestFinished, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { openTestApp } from '../../../local-cloud/testing/testApp.ts';
import { everydayTeam } from '../../../local-cloud/world/setup/everydayTeam.ts';
import { botIds } from '../../../local-cloud/world/setup/startingIds.ts';
import { ChatTurnsMethods } from '../../../proto/duzaziru/v1/chat_turns_pb.js';
import { openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { createOwnStore } from '../canvases/ownStore.ts';
import { startLibrary } from './startLibrary.ts';

test('a user without pages sees what teammates share, and gets a store with the first page', async () => {
  const bench = await openBackendBench();
  onTestFinished(bench.close);
  const { access, cloud } = bench;
  await bench.signIn('ada@example.test');
  await cloud.control.setTeams({ email: 'ada@example.test', teams: [everydayTeam] });
  const phone = await openTestApp(cloud, { email: 'ada@example.test' });
  const say = (text: string) =>
    phone
      .client('OrvoBotService', ChatTurnsMethods)
      .sendOrvoBotUserMessage({ agentId: botIds.server, text, messageId: randomUUID() });
  const { readId } = createOwnStore({ access });
  const settings = { getAccountGeneration: () => 1, getActiveAccountScope: () => undefined };
  const { handlers } = startLibrary({ core: { clock: realClock, settings }, access, readOwnStoreId: readId });
  const listTeam = () => handlers.listLibraryTeamPages({ agentId: botIds.server }, {} as never);

  await say('library team');
  await vi.waitFor(async () =>
    expect(await listTeam()).toMatchObject({ pages: { length: 1 }, isDegraded: false, isComplete: true }),
  );
  await say('canvas');
  await vi.waitFor(async () => expect(await readId()).not.toBe(''));
});
