import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createCell } from '../../../../foundation/resources/cell.ts';
import type { PromptContent } from '../../../client/rich-text/promptDocument.ts';
import { blankRow } from '../../../client/roster/agentRow.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';

const mention = {
  getSkills: () => [],
  resolveSkillIcon: () => undefined,
  getRoster: () => ({ agents: [{ ...blankRow('o'), name: 'Otis' }], people: [], canMentionEveryone: false }),
  getMcpSection: () => [],
  getRecents: () => [],
  onChosen() {},
};

test.each([
  ['a word that is being typed offers its menu', { draft: '', typed: 'Ask @ot' }, ['Otis']],
  ['a kept draft offers none', { draft: 'Ask @ot', typed: null }, []],
])('the editor that takes over %s', async (_, { draft, typed }, offered) => {
  onTestFinished(() => void vi.unstubAllGlobals());
  let becomeIdle = () => {};
  vi.stubGlobal('requestIdleCallback', (run: () => void) => (becomeIdle = run));
  vi.stubGlobal('cancelIdleCallback', () => {});
  // Each case begins before the editor has loaded.
  vi.resetModules();
  const { PromptField } = await import('./PromptField.tsx');
  const text = createCell<PromptContent>({ prompt: draft });
  const { container } = await mount(
    <PromptField {...{ text, mention }} label="" slotKey="" onChange={text.set} onHandle={() => {}} />,
  );

  const plainField = container.querySelector('textarea')!;
  await act(async () => {
    if (typed === null) becomeIdle();
    else {
      plainField.value = typed;
      plainField.dispatchEvent(new Event('input', { bubbles: true }));
    }
    await import('../editor/PromptEditorHost.tsx');
  });
  expect(document.activeElement).toBe(container.querySelector('[contenteditable="true"]'));
  const labels = document.querySelectorAll('[role="option"] bdi');
  expect(Array.from(labels, ({ textContent }) => textContent)).toEqual(offered);
});
