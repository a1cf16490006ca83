import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { mountProse } from '../markdown/testing/mountProse.tsx';
import { SkillReferenceChip } from './promptChips.tsx';
import { routineReferenceOf } from './promptReferences.ts';

const routine = { agentId: 'bot-1', automationId: 'user/morning' };

test.each([
  ['weekly-review', 'openReference', { kind: 'skill', id: 'weekly-review' }],
  ['mcp-server:user:git', 'openReference', { kind: 'mcp-server', id: 'user:git' }],
  [routineReferenceOf(routine), 'openPane', routine],
])('the chip of %s opens it by %s', async (id, action, target) => {
  const shell = { openThread: vi.fn(), seedPrompt: vi.fn(), openReference: vi.fn(), openPane: vi.fn() };
  const { container } = await mountProse(
    <ShellActionsContext value={shell}>
      <SkillReferenceChip id={id} label="Label" />
    </ShellActionsContext>,
  );
  await act(async () => container.querySelector<HTMLElement>('[role="button"]')?.click());
  const calls = Object.entries(shell).flatMap(([name, open]) =>
    open.mock.calls.map(([first]) => [name, first]),
  );
  expect(calls).toEqual([[action, target]]);
});
