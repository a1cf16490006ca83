import { act } from 'react';
import { expect, test } from 'vitest';
import type { RuleProposal } from '../../../../card-formats/ruleProposal.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { TranscriptInteractionsProvider } from '../../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { rowInteractions } from '../../../chat/entry-views/testing/rowInteractions.ts';
import { sent } from '../../../chat/rows/testing/sampleEntries.ts';
import { ToastProvider } from '../../../client/notices/Toasts.tsx';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { RuleProposalEntry } from './RuleProposalEntry.tsx';

test('a rule that the Bot changes after it was picked has to be picked again', async () => {
  const host = createTestHost();
  const { agentId } = host.coordinatorOf('ada');
  const { client } = await openTestClient(host, createManualClock());
  const interactions = rowInteractions({ agentId });
  const proposing = (text: string) => {
    const change = { kind: 'add', effect: 'allow', text } as const;
    const proposal: RuleProposal = { steps: [{ options: [{ value: 'rule', change }] }] };
    const widget = { prompt: 'May I?', options: [], ruleProposal: proposal };
    return (
      <TambClientProvider client={client}>
        <ToastProvider>
          <TranscriptInteractionsProvider interactions={interactions}>
            <RuleProposalEntry entry={sent('question', { type: 'widget', widget })} proposal={proposal} />
          </TranscriptInteractionsProvider>
        </ToastProvider>
      </TambClientProvider>
    );
  };
  const { container, render } = await mount(proposing('reading the news'));
  const picked = [...container.querySelectorAll('button')].find(({ textContent }) =>
    textContent.includes('reading the news'),
  );
  await act(async () => picked?.click());
  expect(container.textContent).toContain('Save rules');
  await render(proposing('sending money'));
  expect(container.textContent).not.toContain('Save rules');
});
