import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { ToastProvider } from '../../client/notices/Toasts.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { type Mounted, mount } from '../../../foundation/page/testing/mount.ts';
import { typeInto } from '../../../foundation/page/testing/typeInto.ts';
import { SettingsView } from './SettingsView.tsx';

async function openSettings({ isPopout = false } = {}) {
  const host = createTestHost();
  const { agentId, answers, die } = host.coordinatorOf('ada');
  const { client: main } = await openTestClient(host, createManualClock());
  const client = isPopout ? { ...main, desktop: { ...main.desktop, popoutAgentId: agentId } } : main;
  const agent = await vi.waitUntil(() => client.roster.agentNow(agentId));
  const viewOf = (changes: Partial<AgentRow> = {}) => (
    <TambClientProvider client={client}>
      <ToastProvider>
        <SettingsView agent={{ ...agent, ...changes }} />
      </ToastProvider>
    </TambClientProvider>
  );
  return { answers, die, viewOf };
}

const fieldOf = ({ container }: Mounted) => container.querySelector('input')!;
const type = (pane: Mounted, text: string) => typeInto(fieldOf(pane), text);

test('a name that can’t be saved stays in its field, also after the pane was closed', async () => {
  const { answers, viewOf } = await openSettings();
  answers.updateAgent = () => {
    throw new Error('No.');
  };
  const pane = await mount(viewOf());
  await type(pane, 'Wren the Second');
  await pane.unmount();

  const again = await mount(viewOf());
  await vi.waitFor(() => expect(again.container.querySelector('[role="alert"]')).not.toBeNull());
  expect(fieldOf(again).value).toBe('Wren the Second');
});

test('in a chat’s own window, a name stays in its field if the box goes away before saving it', async () => {
  const { answers, die, viewOf } = await openSettings({ isPopout: true });
  const asked = vi.fn(() => new Promise(() => {}));
  answers.updateAgent = asked;
  const pane = await mount(viewOf());
  await type(pane, 'Wren the Second');
  await act(async () => fieldOf(pane).dispatchEvent(new Event('focusout', { bubbles: true })));
  await vi.waitUntil(() => asked.mock.lastCall);
  await act(async () => die());
  await vi.waitFor(() => expect(pane.container.querySelector('[role="alert"]')).not.toBeNull());
  expect(fieldOf(pane).value).toBe('Wren the Second');
});

test('a name given by somebody else is overwritten only after the user has seen it', async () => {
  const { answers, viewOf } = await openSettings();
  const saved = vi.fn(() => ({}));
  answers.updateAgent = saved;
  const pane = await mount(viewOf());
  await type(pane, 'Mine');
  await pane.render(viewOf({ name: 'Theirs' }));
  const leave = () => act(async () => fieldOf(pane).dispatchEvent(new Event('focusout', { bubbles: true })));
  await leave();
  await leave();
  expect([saved.mock.calls.length, fieldOf(pane).value]).toEqual([0, 'Mine']);
  expect(pane.container.querySelector('[role="alert"]')?.textContent).toContain('“Theirs”');
  await act(async () => pane.container.querySelector('button')!.click());
  await vi.waitFor(() =>
    expect(saved).toHaveBeenCalledWith(
      expect.objectContaining({ profile: { name: 'Mine', description: '' } }),
    ),
  );
});

test('switching windows doesn’t save a half-typed name; leaving its field does', async () => {
  const { answers, viewOf } = await openSettings();
  const saved = vi.fn(() => ({}));
  answers.updateAgent = saved;
  const pane = await mount(viewOf());
  await act(async () => fieldOf(pane).focus());
  await type(pane, 'Wren the');
  // The field that loses the keyboard to another window is still the active element.
  await act(async () => fieldOf(pane).dispatchEvent(new FocusEvent('focusout', { bubbles: true })));
  expect([saved.mock.calls.length, fieldOf(pane).value]).toEqual([0, 'Wren the']);
  await type(pane, 'Wren the Second');
  await act(async () => fieldOf(pane).blur());
  await vi.waitFor(() =>
    expect(saved).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ profile: { name: 'Wren the Second', description: '' } }),
    ),
  );
});
