import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { copyWordsAlone } from './copyWordsAlone.ts';
import { useCopyStatus } from './useCopyStatus.ts';
import { writeClipboard } from './writeClipboard.ts';

function fakeClipboard(clipboard: {
  write?: (items: ClipboardItem[]) => Promise<void>;
  writeText: (text: string) => Promise<void>;
}) {
  vi.stubGlobal('navigator', { clipboard });
  onTestFinished(() => void vi.unstubAllGlobals());
}

test('when the form with markup is refused, the plain text is still copied', async () => {
  const writeText = vi.fn(async () => {});
  const write = vi.fn(async () => Promise.reject(new Error('refused')));
  fakeClipboard({ write, writeText });
  await writeClipboard({ text: 'plain', html: null });
  expect(write).not.toHaveBeenCalled();
  await writeClipboard({ text: 'both', html: '<b>both</b>' });
  expect(write).toHaveBeenCalledOnce();
  expect(writeText.mock.calls).toEqual([['plain'], ['both']]);
});

test('copying starts at the press even if the link isn’t ready, as the window may lose the focus', () => {
  const write = vi.fn(async () => {});
  fakeClipboard({ write, writeText: async () => {} });
  void writeClipboard(new Promise(() => {}));
  expect(write).toHaveBeenCalledOnce();
});

const copyEvent = (isTrusted: boolean) =>
  Object.defineProperty(new ClipboardEvent('copy'), 'isTrusted', { value: isTrusted });

test.each<[string, () => unknown, string]>([
  ['words copied meanwhile', () => dispatchEvent(copyEvent(true)), 'dropped'],
  ['a look at what could be copied', () => dispatchEvent(copyEvent(false)), 'copied'],
  ['a button pressed meanwhile', () => writeClipboard('newer'), 'dropped'],
  ['a newer link', () => writeClipboard(Promise.resolve('newer')), 'dropped'],
  ['a long time', () => vi.advanceTimersByTimeAsync(10_000), 'dropped'],
])('whether a link that is ready only after %s is still copied', async (_, pass, expected) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const write = async ([item]: ClipboardItem[]) => {
    await item!.getType('text/plain');
  };
  fakeClipboard({ write, writeText: async () => {} });
  const link = Promise.withResolvers<string>();
  const end = writeClipboard(link.promise).then(
    () => 'copied',
    () => 'dropped',
  );
  await pass();
  link.resolve('late');
  expect(await end).toBe(expected);
});

test('“copied” shows for the full time after the latest copy, and a failure shows an error', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const writeText = vi.fn(async () => {});
  fakeClipboard({ writeText });
  let copy: ReturnType<typeof useCopyStatus>['copy'];
  function Status() {
    const state = useCopyStatus(1000);
    copy = state.copy;
    return state.status;
  }
  const { container } = await mount(<Status />);
  const after = async (ms: number) => {
    await act(() => vi.advanceTimersByTimeAsync(ms));
    return container.textContent;
  };
  await act(() => copy('a'));
  expect(await after(900)).toBe('copied');
  await act(() => copy('b'));
  expect(await after(900)).toBe('copied');
  expect(await after(100)).toBe('idle');
  writeText.mockRejectedValueOnce(new Error('no focus'));
  await act(() => copy('c'));
  expect([await after(0), await after(1000)]).toEqual(['error', 'idle']);
});

test('selected text is copied without its styles, while code is left to the browser', () => {
  copyWordsAlone(document);
  document.body.innerHTML =
    '<p style="color: transparent">a PDF’s words</p><pre>code</pre><input value="typed">';
  onTestFinished(() => document.body.replaceChildren());
  const copied = [...document.body.children].map((element) => {
    getSelection()?.selectAllChildren(element);
    const clipboardData = new DataTransfer();
    element.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true }));
    return clipboardData.types.map((type) => [type, clipboardData.getData(type)]);
  });
  expect(copied).toEqual([[['text/plain', 'a PDF’s words']], [], []]);
});
