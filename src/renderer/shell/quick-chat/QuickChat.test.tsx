import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import type { QuickChatPresentation, SpotlightSettings } from '../../client/preferences/quickChatSettings.ts';
import type { QuickChatDraft } from '../../client/send/quickChatDrafts.ts';
import type { WrittenPrompt } from '../../client/send/writtenPrompts.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { typeInto } from '../../../foundation/page/testing/typeInto.ts';
import { QuickChat } from './QuickChat.tsx';

const quiet = {
  subscribe: () => () => {},
  objectToRestart: async () => {},
  resolveAttachmentMedia: async () => null,
};

test('a prompt that couldn’t be stored stays in the field, and retrying it keeps its nonce', async () => {
  const presentation = createCell<QuickChatPresentation>({ presentationId: 1, phase: 'presented' });
  const beginDismiss = vi.fn();
  const store = { presentation, beginDismiss, setReady() {}, setHeight() {}, noteWritten() {} };
  const write = vi.fn<(prompt: WrittenPrompt) => Promise<void>>().mockRejectedValue(new Error('ENOSPC'));
  const bot = { accountSlot: 'ada', id: 'juniper', name: 'Juniper' };
  const { container } = await mount(
    <QuickChat
      store={store as unknown as SpotlightSettings}
      desktop={{ ...quiet, stageAttachmentFile: vi.fn(), discardStagedAttachment: vi.fn() }}
      readBot={async () => bot}
      left={{ read: async () => null, write: async () => {} }}
      write={write}
    />,
  );
  const field = container.querySelector('textarea')!;
  const type = (words: string) => typeInto(field, words);
  const pressEnter = () =>
    act(async () => {
      field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
      // A second press while the first is under way.
      field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
    });

  await type('Water the basil');
  await pressEnter();
  expect(container.textContent).toContain('Couldn’t reach Juniper. Press Enter to try again.');
  expect([field.value, beginDismiss.mock.calls.length]).toEqual(['Water the basil', 0]);
  write.mockResolvedValue();
  await pressEnter();
  expect([field.value, beginDismiss.mock.calls.length]).toEqual(['', 1]);
  await type('And the thyme');
  await pressEnter();
  const [first, second, third, ...more] = write.mock.calls.map(([{ nonce }]) => nonce);
  expect([second === first, third === first, more]).toEqual([true, false, []]);

  const keeping = Promise.withResolvers<void>();
  write.mockReturnValueOnce(keeping.promise);
  await type('Mist the fern');
  await pressEnter();
  await type('Mist the fern twice');
  await act(async () => keeping.resolve());
  expect(field.value).toBe('Mist the fern twice');
});

test('a prompt waits for its files, stays if one fails, and files added after Enter go with the next', async () => {
  const presentation = createCell<QuickChatPresentation>({ presentationId: 1, phase: 'presented' });
  const store = { presentation, beginDismiss() {}, setReady() {}, setHeight() {}, noteWritten() {} };
  const storing = Promise.withResolvers<void>();
  const write = vi.fn<(prompt: WrittenPrompt) => Promise<void>>().mockReturnValue(storing.promise);
  /** Files finish staging only after Enter. */
  let entered = Promise.withResolvers<void>();
  const { container } = await mount(
    <QuickChat
      store={store as unknown as SpotlightSettings}
      desktop={{
        ...quiet,
        async stageAttachmentFile({ filename }) {
          await entered.promise;
          return filename === 'bad.txt' ? { ok: false, reason: 'damaged' } : { ok: true, path: filename };
        },
        discardStagedAttachment: vi.fn(),
      }}
      readBot={async () => ({ accountSlot: 'ada', id: 'juniper', name: 'Juniper' })}
      left={{ read: async () => null, write: async () => {} }}
      write={write}
    />,
  );
  const field = container.querySelector('textarea')!;
  const tiles = () => Array.from(container.querySelectorAll('li'), ({ title }) => title);
  const dropAndEnter = (...names: string[]) =>
    act(async () => {
      const dataTransfer = { files: names.map((name) => new File(['x'], name)) };
      entered = Promise.withResolvers();
      field.dispatchEvent(Object.assign(new Event('drop', { bubbles: true }), { dataTransfer }));
      await new Promise((resolve) => setTimeout(resolve));
      field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
      entered.resolve();
    });
  await typeInto(field, 'Look');
  await dropAndEnter('good.txt', 'bad.txt');
  await vi.waitFor(() => expect(container.textContent).toContain('bad.txt'));
  expect([write.mock.calls.length, field.value, tiles()]).toEqual([0, 'Look', ['good.txt']]);

  await dropAndEnter('more.txt');
  await vi.waitFor(() => expect(write).toHaveBeenCalledOnce());
  expect(write.mock.lastCall![0].attachments.map(({ name }) => name)).toEqual(['good.txt', 'more.txt']);
  await dropAndEnter('late.txt');
  await vi.waitFor(() => expect(tiles()).toHaveLength(3));
  await act(async () => storing.resolve());
  expect([field.value, tiles()]).toEqual(['', ['late.txt']]);
});

test('unsent text and files are kept per account and over restarts, and never replace typed text', async () => {
  const list = { path: '/staged/list.txt', name: 'list.txt', size: 1 };
  const disk = new Map<string, QuickChatDraft | null>([
    ['ada', { prompt: 'Water the basil', attachments: [list], nonce: 'before' }],
  ]);
  const left = {
    read: async (slot: string) => disk.get(slot) ?? null,
    write: async (slot: string, prompt: QuickChatDraft | null) => void disk.set(slot, prompt),
  };
  const presentation = createCell<QuickChatPresentation>({ presentationId: 0, phase: 'hidden' });
  const store = { presentation, setReady() {}, setHeight() {} };
  let accountSlot: string | null = 'ada';
  const objectToRestart = vi.fn(async () => {});
  let planRestart = () => {};
  const write = vi.fn<(prompt: WrittenPrompt) => Promise<void>>().mockResolvedValue();
  const { container } = await mount(
    <QuickChat
      store={store as unknown as SpotlightSettings}
      desktop={{
        ...quiet,
        objectToRestart,
        subscribe(listeners) {
          planRestart = () => listeners['restart-planned']!({});
          return () => {};
        },
        async stageAttachmentFile({ filename }) {
          if (filename === 'first.txt') await new Promise((resolve) => setTimeout(resolve, 20));
          return { ok: true, path: `/staged/${filename}` };
        },
        discardStagedAttachment: vi.fn(),
      }}
      readBot={async () => (accountSlot === null ? null : { accountSlot, id: accountSlot, name: 'Juniper' })}
      left={left}
      write={write}
    />,
  );
  const field = container.querySelector('textarea')!;
  const show = (phase: 'presented' | 'hidden') =>
    act(async () => presentation.set({ presentationId: presentation.get().presentationId + 1, phase }));
  expect([field.value, field.selectionEnd]).toEqual(['Water the basil', 15]);

  await show('presented');
  await typeInto(field, 'Water the thyme');
  await vi.waitFor(() => expect(disk.get('ada')?.prompt).toBe('Water the thyme'));
  planRestart();
  expect(objectToRestart).not.toHaveBeenCalled();
  const names = ['first.txt', ...Array.from({ length: 11 }, (_, index) => `${index}.txt`)];
  const drop = Object.assign(new Event('drop', { bubbles: true }), {
    dataTransfer: { files: names.map((name) => new File(['x'], name)) },
  });
  await act(async () => field.dispatchEvent(drop));
  const tiles = () => Array.from(container.querySelectorAll('li'), ({ title }) => title);
  await vi.waitFor(() => expect(tiles()).toEqual(['list.txt', ...names.slice(0, 9)]));
  await show('hidden');
  // Ready to go on writing after a look at another program.
  expect(field.selectionStart).toBe(field.value.length);
  accountSlot = null;
  await show('presented');
  expect(field.value).toBe('');
  expect(tiles()).toEqual([]);
  expect(disk.get('ada')?.attachments).toHaveLength(10);
  accountSlot = 'bob';
  await show('presented');
  expect(field.value).toBe('');
  await typeInto(field, 'Call');
  accountSlot = 'ada';
  await show('presented');
  expect(field.value).toBe('Call');
  expect(disk.get('ada')?.prompt).toBe('Water the thyme');
});
