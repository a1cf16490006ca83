import { expect, test } from 'vitest';
import type { ServerReadReply } from '../../contracts/coordinator/serverReadReply.ts';
import { createAgentDeletion } from './deleteAgents.ts';

test('each Bot is deleted where it lives, and reported as deleted, refused or failed', async () => {
  const inBox: [ids: string[], demand: string | undefined][] = [];
  const lines: string[] = [];
  const server: Record<string, ServerReadReply> = {
    gone: { status: 'ok', value: null },
    kept: { status: 'refused', message: 'Not yours.', failureCode: null },
    away: { status: 'unavailable', kind: 'timeout', message: '' },
  };
  const deleteAgents = createAgentDeletion({
    async callGateway(_, args, options) {
      const { ids } = args as { ids: string[] };
      inBox.push([ids, options?.demand]);
      if (ids.includes('gone')) throw new Error('asleep');
      return { transcript: [ids[0]], refusedAgentIds: ids.filter((id) => id === 'box-kept') };
    },
    performServerAgentAction: async ({ args }) =>
      server[(args as { id: string }).id] ?? { status: 'unimplemented', scope: 'server' },
    harnessOf: (id) => (id.startsWith('box') ? 'box' : id === 'new' ? undefined : 'temporal'),
    log: (line) => lines.push(line),
  });
  expect(await deleteAgents(['box', 'box-kept', 'gone', 'kept', 'away', 'old', 'new'])).toEqual({
    transcript: ['new'],
    refusedAgentIds: ['box-kept', 'kept'],
    failedAgentIds: ['away', 'old'],
  });
  expect(inBox).toEqual([
    [['box', 'box-kept'], undefined],
    [['gone'], 'background'],
    [['new'], undefined],
  ]);
  expect(lines).toEqual([
    'tamb.coordinator.server_agent_delete_failed agentId=kept status=refused',
    'tamb.coordinator.server_agent_delete_failed agentId=away status=unavailable kind=timeout',
    'tamb.coordinator.server_agent_delete_failed agentId=old status=unimplemented',
    'tamb.coordinator.box_delete_mirror_deferred count=1 error=asleep',
  ]);

  const cancelled = AbortSignal.abort();
  expect(await deleteAgents(['gone'], { signal: cancelled })).toEqual({
    transcript: [],
    failedAgentIds: ['gone'],
  });
});
