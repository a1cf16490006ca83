import { act } from 'react';
import { expect, test } from 'vitest';
import { ToastProvider } from '../client/notices/Toasts.tsx';
import { mount } from '../../foundation/page/testing/mount.ts';
import { PageTitle } from './PageTitle.tsx';

test('a page that is renamed twice, and then back, shows the newest title and sends each', async () => {
  const sent: { title: string; answer: PromiseWithResolvers<void> }[] = [];
  const rename = {
    reportsFailure: true,
    rename(title: string) {
      const answer = Promise.withResolvers<void>();
      sent.push({ title, answer });
      return answer.promise;
    },
  };
  const { container } = await mount(
    <ToastProvider>
      <PageTitle id="title" title="Basil" rename={rename} />
    </ToastProvider>,
  );
  const type = async (title: string) => {
    await act(async () => container.querySelector('button')!.click());
    const field = container.querySelector('input')!;
    field.value = title;
    await act(async () => field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  };
  await type('Thyme');
  await type('Mint');
  await act(async () => sent[0]!.answer.resolve());
  expect(container.querySelector('h2')?.textContent).toBe('Mint');
  await type('Basil');
  expect(sent.map(({ title }) => title)).toEqual(['Thyme', 'Mint', 'Basil']);
});
