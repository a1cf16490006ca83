import { expect, test } from 'vitest';
import type { ServerReadReply } from '../../contracts/coordinator/serverReadReply.ts';
import { createSkillPublishing } from './skillPublishing.ts';

const published: ServerReadReply = { status: 'ok', value: { pluginId: '7000', commitSha: 'abc' } };
const refused: ServerReadReply = { status: 'refused', message: 'no', failureCode: null };
const unimplemented: ServerReadReply = { status: 'unimplemented', scope: 'server' };

test.each([
  ['publishSkill', published, ['packSkillForPublish', 'publishSkillPack', 'settleSkillPublish']],
  ['publishSkill', refused, ['packSkillForPublish', 'publishSkillPack']],
  ['publishSkill', unimplemented, ['packSkillForPublish', 'publishSkillPack', 'publishSkill']],
  ['unpublishPluginListing', published, ['preparePluginListingUnpublish', 'unpublishSkillPlugin']],
  ['unpublishSkill', refused, ['checkSkillUnpublish']],
])('the steps of %s when the host answers %o', async (command, reply, expected) => {
  const steps: string[] = [];
  const run = createSkillPublishing({
    askBox: async (method) => void steps.push(method),
    host: {
      async performServerAgentAction({ method }) {
        steps.push(method);
        return reply;
      },
    },
  });
  await (run as Record<string, (args: object) => Promise<unknown>>)[command]?.({}).catch(() => {});
  expect(steps).toEqual(expected);
});
