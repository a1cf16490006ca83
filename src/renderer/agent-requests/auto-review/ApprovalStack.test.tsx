import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { STANDALONE_ADJACENCY } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { TranscriptInteractionsProvider } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { sent } from '../../chat/rows/testing/sampleEntries.ts';
import { ToastProvider } from '../../client/notices/Toasts.tsx';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { ApprovalStack } from './ApprovalStack.tsx';
import { rowInteractions } from '../../chat/entry-views/testing/rowInteractions.ts';

const requestFor = (command: string) =>
  sent(command, {
    type: 'auto-review-approval',
    approval: { requestId: command, status: 'pending', surface: 'shell', command },
  });

test('a refusal by keyboard leads to a request that came only after it', async () => {
  const host = createTestHost();
  const { agentId, answers } = host.coordinatorOf('ada');
  answers.resolveAutoReviewApproval = () => ({ accepted: true });
  const { client } = await openTestClient(host, createManualClock());
  const [first, second] = [requestFor('git pull'), requestFor('npm ci')];
  const interactions = rowInteractions({ agentId });
  const row = (stack?: (typeof first)[]) => (
    <TambClientProvider client={client}>
      <ToastProvider>
        <TranscriptInteractionsProvider interactions={interactions}>
          <div className="tamb-row" tabIndex={-1}>
            <ApprovalStack entry={first} stack={stack} agentId={agentId} adjacency={STANDALONE_ADJACENCY} />
          </div>
        </TranscriptInteractionsProvider>
      </ToastProvider>
    </TambClientProvider>
  );
  const { container, render } = await mount(row());
  const deny = [...container.querySelectorAll('button')].find(({ textContent }) => textContent === 'Deny')!;
  await act(async () => {
    deny.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
    deny.focus();
    deny.click();
  });
  await vi.waitUntil(() => container.textContent.includes('Denied'));
  await render(row([first, second]));
  expect(container.textContent).toContain('npm ci');
  expect(document.activeElement?.textContent).toBe('Deny');
});
