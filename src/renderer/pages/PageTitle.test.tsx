import { act } from 'react';
import { expect, test } from 'vitest';
import { ToastProvider } from '../client/notices/Toasts.tsx';
import { mount } from '../../foundation/page/testing/mount.ts';
import { PageTitle } from './PageTitle.tsx';

test('a page renamed several times in a row shows the newest title, and each one is sent', async () => {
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

test('opening the title field without typing keeps a title given by others meanwhile', async () => {
  const sent: string[] = [];
  const rename = { reportsFailure: true, rename: async (title: string) => void sent.push(title) };
  const titled = (title: string) => (
    <ToastProvider>
      <PageTitle id="title" title={title} rename={rename} />
    </ToastProvider>
  );
  const { container, render } = await mount(titled('Basil'));
  await act(async () => container.querySelector('button')!.click());
  await render(titled('Thyme'));
  await act(async () => container.querySelector('input')!.blur());
  expect([sent, container.querySelector('h2')?.textContent]).toEqual([[], 'Thyme']);
});

test('a title still being typed is saved when its page closes', async () => {
  const sent: string[] = [];
  const rename = { reportsFailure: true, rename: async (title: string) => void sent.push(title) };
  const { container, unmount } = await mount(
    <ToastProvider>
      <PageTitle id="title" title="Basil" rename={rename} />
    </ToastProvider>,
  );
  await act(async () => container.querySelector('button')!.click());
  container.querySelector('input')!.value = 'Thyme';
  await unmount();
  expect(sent).toEqual(['Thyme']);
});

test('a title that couldn’t be saved is back in the field when it is opened again', async () => {
  const sent: string[] = [];
  const rename = {
    reportsFailure: true,
    async rename(title: string) {
      if (sent.push(title) === 1) throw new Error('There is no network.');
    },
  };
  const { container } = await mount(
    <ToastProvider>
      <PageTitle id="title" title="Basil" rename={rename} />
    </ToastProvider>,
  );
  const press = (key: string) =>
    container.querySelector('input')!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  const open = () => act(async () => container.querySelector('button')!.click());
  await open();
  container.querySelector('input')!.value = 'Thyme';
  await act(async () => press('Enter'));
  expect(container.querySelector('h2')?.textContent).toBe('Basil');
  await open();
  await act(async () => press('Enter'));
  expect(sent).toEqual(['Thyme', 'Thyme']);
});

test('a title that couldn’t be saved doesn’t replace a newer one', async () => {
  const sent: string[] = [];
  const rename = {
    reportsFailure: true,
    async rename(title: string) {
      sent.push(title);
      throw new Error('There is no network.');
    },
  };
  const shows = (title: string) => (
    <ToastProvider>
      <PageTitle id="title" title={title} rename={rename} />
    </ToastProvider>
  );
  const { container, render } = await mount(shows('Basil'));
  const field = () => container.querySelector('input')!;
  const open = () => act(async () => container.querySelector('button')!.click());
  await open();
  field().value = 'Thyme';
  await act(async () => field().blur());
  await render(shows('Sage'));
  await open();
  expect(field().value).toBe('Sage');
  await act(async () => field().blur());
  expect(sent).toEqual(['Thyme']);
});
