import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { STANDALONE_ADJACENCY } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { TranscriptInteractionsProvider } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { sent } from '../../chat/rows/testing/sampleEntries.ts';
import { ToastProvider } from '../../client/notices/Toasts.tsx';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { refuseSecondPresses } from '../../platform/stray-input/secondPress.ts';
import { ApprovalStack } from './ApprovalStack.tsx';
import { rowInteractions } from '../../chat/entry-views/testing/rowInteractions.ts';

const requestFor = (command: string, fields?: Parameters<typeof sent>[2]) =>
  sent(
    command,
    {
      type: 'auto-review-approval',
      approval: { requestId: command, status: 'pending', surface: 'shell', command },
    },
    fields,
  );

type Resolve = (args: Record<string, unknown>) => { accepted: boolean };

async function openStack(
  viewer?: { viewerAuthId: string; viewerIsOwner: boolean },
  resolve: Resolve = () => ({ accepted: true }),
) {
  const host = createTestHost();
  const { agentId, answers } = host.coordinatorOf('ada');
  answers.resolveAutoReviewApproval = resolve;
  const rules = { isEnabled: true, allowInstructions: [], blockInstructions: [] };
  Object.assign(host.handlers, { getTeamMemberPolicy: () => null, getAutoReviewInstructions: () => rules });
  const { client } = await openTestClient(host, createManualClock());
  const interactions = rowInteractions({ agentId, viewer });
  return (entry: ReturnType<typeof sent>, stack?: (typeof entry)[]) => (
    <TambClientProvider client={client}>
      <ToastProvider>
        <TranscriptInteractionsProvider interactions={interactions}>
          <div className="tamb-row" tabIndex={-1}>
            <ApprovalStack entry={entry} stack={stack} agentId={agentId} adjacency={STANDALONE_ADJACENCY} />
          </div>
        </TranscriptInteractionsProvider>
      </ToastProvider>
    </TambClientProvider>
  );
}

test.each([
  ['the one who is asked', 'ada', true],
  ['somebody else', 'bo', false],
  ['a viewer who isn’t known yet', undefined, false],
])('%s can answer a request for one member of a group chat: $2', async (_, viewerAuthId, isOffered) => {
  const row = await openStack(viewerAuthId === undefined ? undefined : { viewerAuthId, viewerIsOwner: true });
  const { container } = await mount(
    row(requestFor('git pull', { targeted: { forUser: { authId: 'ada' } } })),
  );
  expect(container.textContent.includes('Allow once')).toBe(isOffered);
});

test('after a refusal by keyboard, the focus moves to a request that comes later', async () => {
  const row = await openStack();
  const [first, second] = [requestFor('git pull'), requestFor('npm ci')];
  const { container, render } = await mount(row(first));
  const deny = [...container.querySelectorAll('button')].find(({ textContent }) => textContent === 'Deny')!;
  await act(async () => {
    deny.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
    deny.focus();
    deny.click();
  });
  await vi.waitUntil(() => container.textContent.includes('Denied'));
  await render(row(first, [first, second]));
  expect(container.textContent).toContain('npm ci');
  expect(document.activeElement?.textContent).toBe('Deny');
});

test('a stack can be refused by pressing Enter again and again, without a pause', async () => {
  onTestFinished(refuseSecondPresses());
  const row = await openStack();
  const stack = ['git pull', 'npm ci', 'npm test'].map((command) => requestFor(command));
  const { container } = await mount(row(stack[0]!, stack));
  const deny = () => [...container.querySelectorAll('button')].find((one) => one.textContent === 'Deny')!;
  deny().focus();
  for (const next of ['npm ci', 'npm test', 'Denied']) {
    const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
    await act(async () => document.activeElement!.dispatchEvent(enter) && deny().click());
    await vi.waitUntil(() => container.textContent.includes(next), 500);
  }
});

test('a whole stack can be refused at once, and says how many refusals failed', async () => {
  const refused: unknown[] = [];
  const row = await openStack(undefined, ({ requestId, resolution }) => {
    refused.push([requestId, resolution]);
    return { accepted: requestId !== 'npm ci' };
  });
  const [first, second, third] = ['git pull', 'npm ci', 'rm -r build'].map((command) => requestFor(command));
  const { container } = await mount(row(first!, [first!, second!, third!]));
  const denyAll = () =>
    [...container.querySelectorAll('button')].find((one) => one.textContent === 'Deny all 3');
  await act(async () => denyAll()!.click());
  await vi.waitFor(() => expect(container.textContent).toContain('1 request couldn’t be denied'));
  expect(refused).toEqual([
    ['git pull', 'denied'],
    ['npm ci', 'denied'],
    ['rm -r build', 'denied'],
  ]);
  expect(denyAll()).toBeUndefined();
});

test('a rule that changes after it was chosen has to be chosen again', async () => {
  const row = await openStack();
  const offering = (text: string) => {
    const approval = { requestId: 'news', status: 'pending', proposedRule: { text } };
    return row(sent('news', { type: 'auto-review-approval', approval }));
  };
  const { container, render } = await mount(offering('reading the news'));
  const choice = await vi.waitUntil(() => container.querySelector<HTMLElement>('input:not([disabled])'));
  await act(async () => choice.click());
  expect(container.textContent).not.toContain('Allow once');
  await render(offering('sending money'));
  expect(container.textContent).toContain('Allow once');
});
