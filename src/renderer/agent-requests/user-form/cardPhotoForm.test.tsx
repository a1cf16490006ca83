import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { FormRequest } from '../../../card-formats/forms/userForm.ts';
import { realClock } from '../../../foundation/clock.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { TranscriptInteractionsProvider } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { rowInteractions } from '../../chat/entry-views/testing/rowInteractions.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { OpenFormCard } from './OpenFormCard.tsx';
import type { FormAnswer } from './useFormAnswer.ts';

test('a photo of another card leaves nothing of the last one in the form', async () => {
  const host = createTestHost();
  const cards = [
    {
      number: '4000056655665556',
      expMonth: 4,
      expYear: 2031,
      cardholderName: 'Mira Vale',
      securityCode: '737',
    },
    { number: '378282246310005', expMonth: 9, expYear: 2032, cardholderName: '' },
  ];
  Object.assign(host.handlers, { readOrvoBotCardPhoto: () => ({ outcome: 'read', ...cards.shift() }) });
  const { client } = await openTestClient(host, realClock);
  const fields = ['cc_number', 'cc_exp', 'cc_name', 'cc_csc'].map((id) => ({ id, label: id, type: 'text' }));
  const answer = { phase: 'open', canAnswer: true, shown: {} } as unknown as FormAnswer;
  const { container } = await mount(
    <TambClientProvider client={client}>
      <TranscriptInteractionsProvider interactions={rowInteractions()}>
        <OpenFormCard entryId="a" form={{ title: 'Pay', fields } as FormRequest} answer={answer} />
      </TranscriptInteractionsProvider>
    </TambClientProvider>,
  );
  const shown = () =>
    fields.map(({ id }) => container.querySelector<HTMLInputElement>(`[name="${id}"]`)!.value);
  const add = async () => {
    const input = container.querySelector<HTMLInputElement>('input[type="file"]')!;
    const photo = new File(['x'], 'card.png', { type: 'image/png' });
    const files = [Object.assign(photo, { bytes: async () => new Uint8Array(1) })];
    Object.defineProperty(input, 'files', { value: files, configurable: true });
    await act(async () => input.dispatchEvent(new Event('change', { bubbles: true })));
  };
  await add();
  await vi.waitFor(() => expect(shown()[3]).toBe('737'));
  await add();
  await vi.waitFor(() => expect(shown()[0]).toMatch(/^3782/));
  expect(shown().slice(1)).toEqual(['09/32', '', '']);
});
