import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createSkillRuns } from './skillRuns.ts';

test('a run whose answer is lost is done once, also when the box can’t be asked and the user presses again', async () => {
  const prompts = new Set<string>();
  const line = { isCut: true, isAway: false };
  const answer = <Value>(value: Value): Value => {
    if (line.isAway) throw new Error('no answer');
    return value;
  };
  const source = {
    async runAgentWorkflowNow({ clientNonce }: { clientNonce: string }) {
      prompts.add(clientNonce);
      if (line.isCut) throw new Error('no answer');
    },
    promptAcceptanceStatus: async ({ clientNonce }: { clientNonce: string }) =>
      answer({ outcome: prompts.has(clientNonce) ? 'found' : 'not-found' }),
  } as unknown as ModuleDeps['source'];
  const clock = createManualClock();
  const run = createSkillRuns({ source, clock });
  await run('bot', 'plan');
  expect(prompts.size).toBe(1);

  line.isAway = true;
  await expect(run('bot', 'plan')).rejects.toThrow();
  Object.assign(line, { isAway: false, isCut: false });
  await run('bot', 'plan');
  expect(prompts.size).toBe(2);
  await run('bot', 'plan');
  expect(prompts.size).toBe(3);
});

test('a run that the box has rejected fails, and the next press begins another', async () => {
  const sent: string[] = [];
  const source = {
    async runAgentWorkflowNow({ clientNonce }: { clientNonce: string }) {
      sent.push(clientNonce);
      throw new Error('refused');
    },
    promptAcceptanceStatus: async () => ({ outcome: 'found', record: { status: 'rejected' } }),
  } as unknown as ModuleDeps['source'];
  const run = createSkillRuns({ source, clock: createManualClock() });
  await expect(run('bot', 'plan')).rejects.toThrow('refused');
  await expect(run('bot', 'plan')).rejects.toThrow('refused');
  expect(new Set(sent).size).toBe(2);
});
