import { expect, test } from 'vitest';
import { createServerTurnRefresher } from './serverTurnRefresh.ts';

test('refreshes that are asked for during a read lead to one more read', async () => {
  const reads: PromiseWithResolvers<unknown>[] = [];
  const emitted: unknown[] = [];
  const lines: string[] = [];
  const ignore = () => {};
  const read = () => {
    const answer = Promise.withResolvers<unknown>();
    reads.push(answer);
    return answer.promise;
  };
  const { refresh } = createServerTurnRefresher({
    reads: { getAgentAutomations: read, getAgentWorkflows: read, getSubagents: read },
    emitAutomationsChanged: ignore,
    emitAutomations: (...automations) => emitted.push(automations),
    emitSkills: ignore,
    emitBotSkillsChanged: (agentId) => emitted.push(agentId),
    emitBotSecretsChanged: ignore,
    emitAgentTasksChanged: ignore,
    emitAgentMeetingsChanged: ignore,
    emitLibraryDocsChanged: ignore,
    emitSubagents: ignore,
    isGatewayLive: () => false,
    isServedByServer: (agentId) => agentId === 'a',
    log: (line) => lines.push(line),
  });
  const first = refresh('a', ['automations', 'botSkills', 'unheard of']);
  await Promise.all(Array.from({ length: 10 }, () => refresh('a', ['automations'])));
  await refresh('only in the box', ['automations']);
  expect(reads).toHaveLength(1);
  reads[0]?.reject(new Error('lost'));
  while (reads.length < 2) await Promise.resolve();
  reads[1]?.resolve('routines');
  await first;
  expect(reads).toHaveLength(2);
  expect(emitted).toEqual(['a', ['a', 'routines']]);
  expect(lines).toEqual(['automations refresh for a after a server turn failed: lost']);
});
