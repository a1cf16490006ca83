import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import type { Client } from '../../client/client.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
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

test('only logos of the catalogue are loaded for messages', async () => {
  const [listed, other] = ['https://logos.test/a', 'https://somebody.test/pixel'];
  const asked = new Set<string>();
  const mcp = {
    knownCatalog: createCell({ status: 'ready', value: { plugins: [{ iconUrl: listed }] } }),
    pluginLogoSnapshotsFor(url: string) {
      asked.add(url);
      return createCell({ status: 'empty' });
    },
  };
  await mountProse(
    <TambClientProvider client={{ mcp } as unknown as Client}>
      <SkillReferenceChip id="mcp-server:a" label="A" iconUrl={listed} />
      <SkillReferenceChip id="mcp-server:b" label="B" iconUrl={other} />
    </TambClientProvider>,
  );
  expect([...asked]).toEqual([listed]);
});
