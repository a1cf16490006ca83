import { randomUUID } from 'node:crypto';
import { expect, onTestFinished, test } from 'vitest';
import { AgentsMethods } from '../../proto/duzaziru/v1/agents_pb.js';
import { ChatTurnsMethods } from '../../proto/duzaziru/v1/chat_turns_pb.js';
import { TasksAndAutomationsMethods } from '../../proto/duzaziru/v1/tasks_and_automations_pb.js';
import { type LocalCloud, startLocalCloud } from '../startLocalCloud.ts';
import { hastyClock, openTestApp } from '../testing/testApp.ts';
import { botIds, seededId } from '../world/setup/startingIds.ts';

async function everydayCloud() {
  const cloud = await startLocalCloud({ clock: hastyClock, newAccounts: { bots: 'everyday' } });
  onTestFinished(() => cloud.stop());
  return cloud;
}

test('a thread still waits for its answer after a turn in the main chat', async () => {
  const app = await openTestApp(await everydayCloud());
  const events = await app.openEvents();
  const agentId = botIds.marlow;
  await app.command('sendPrompt', { agentId, prompt: 'ask', clientNonce: 'thread', taskId: 'a' });
  await events.until(({ payload }) => payload.agent?.awaitingSessionIds);
  await app.command('sendPrompt', { agentId, prompt: 'Hello', clientNonce: 'main' });
  const { payload } = await events.until(
    ({ payload }) => payload.agent?.lastTurnSettlement?.clientNonce === 'main',
  );
  events.close();
  expect(payload.agent).toMatchObject({ isRunning: false, awaitingSessionIds: ['task:a'] });
  await expect(app.command('getAgentTranscriptTail', { id: agentId, sessionId: 'task:a' })).rejects.toThrow(
    'There is no session task:a.',
  );
});

/** Signs in somebody who uses the Bot Ledger, which Rhys owns. */
async function atLedger(cloud: LocalCloud, name: string) {
  const app = await openTestApp(cloud, { email: `${name}@harbour.example` });
  const agentId = botIds.ledger;
  const routines = app.client('OrvoBotService', TasksAndAutomationsMethods);
  return {
    // Only Ines uses this: she signed in first, which makes her member 1.
    send: (text: string) =>
      app
        .client('OrvoBotService', ChatTurnsMethods)
        .sendOrvoBotUserMessage({ agentId, sessionId: 'member:1', text, messageId: randomUUID() }),
    allow: () =>
      app
        .client('OrvoBotService', AgentsMethods)
        .setOrvoBotAgentAllowCollaboratorAutomationCreation({ id: agentId, allow: true }),
    teamList: async () => (await routines.listOrvoBotAgentRoutines({ agentId })).routines,
    pause: (automationId: string) =>
      routines.setOrvoBotAgentRoutineEnabled({ agentId, automationId, isEnabled: false }),
    remove: (automationId: string) => routines.deleteOrvoBotAgentAutomation({ agentId, automationId }),
  };
}

test('the owner sees and pauses a teammate’s routine, and nobody else does', async () => {
  const cloud = await everydayCloud();
  const [ines, tomas, rhys] = [
    await atLedger(cloud, 'ines'),
    await atLedger(cloud, 'tomas'),
    await atLedger(cloud, 'rhys'),
  ];
  await expect(ines.allow()).rejects.toThrow('Only those who manage');
  await rhys.allow();
  await ines.send('routine');
  await expect.poll(rhys.teamList).toMatchObject([
    { automationId: seededId('overdue'), runAsIsViewer: true },
    { runAsDisplayName: 'Ines', runAsIsViewer: false },
  ]);
  const { automationId, recordJson } = (await rhys.teamList())[1]!;
  expect(recordJson).toBeFalsy();
  expect(await tomas.teamList()).toMatchObject([{ automationId: seededId('overdue') }]);

  await expect(ines.pause(seededId('overdue'))).rejects.toThrow('teammate’s routine');
  await expect(tomas.pause(automationId)).rejects.toThrow('no such routine');
  await expect(rhys.remove(automationId)).rejects.toThrow('teammate’s routine');
  await rhys.pause(automationId);
  expect((await ines.teamList())[1]).toMatchObject({ runAsIsViewer: true, isEnabled: false });
});
