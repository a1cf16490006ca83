import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { declareEntrypoint } from '../../platform/navigation/declareEntrypoint.ts';
import { navigationOf } from '../../platform/navigation/testing/navigationOf.ts';
import { followChatCover } from './followChatCover.ts';

test('a chat doesn’t count as being viewed while the settings cover it', async () => {
  const host = createTestHost();
  const { agentId } = host.coordinatorOf('ada');
  const viewed: unknown[] = [];
  host.handlers.setViewingAgent = (report) => void viewed.push(report.agentId);
  const { client } = await openTestClient(host, createManualClock());
  const settings = declareEntrypoint();
  const { actions, store } = navigationOf({ 'settings/views/overlay': settings });
  followChatCover(client, store);
  await expect.poll(() => viewed).toEqual([null, agentId]);
  await actions.open(settings.link());
  await expect.poll(() => viewed).toEqual([null, agentId, null]);
  actions.close('overlay');
  await expect.poll(() => viewed).toEqual([null, agentId, null, agentId]);
});
