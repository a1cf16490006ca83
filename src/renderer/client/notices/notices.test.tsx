import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { BoxTray } from '../../../contracts/coordinator/methods/trays.ts';
import { realClock } from '../../../foundation/clock.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createAlertStore } from './alert.ts';
import { type ShowToast, ToastProvider, useShowToast } from './Toasts.tsx';
import { createTraysStore, turnTrayId } from './trays.ts';

test('an alert replaces the one on screen, a patient one waits, and none outlives the account', async () => {
  const store = createAlertStore();
  const request = (title: string) => ({ kind: 'notice', title }) as const;
  const answers = [
    store.alert(request('first')),
    store.alertWhenFree(request('patient')),
    store.alert(request('urgent')),
  ];
  const urgent = store.shown.get()!;
  expect(urgent.request.title).toBe('urgent');
  urgent.answer(true);
  urgent.close();
  expect(store.shown.get()?.request.title).toBe('patient');
  store.reset();
  expect(await Promise.all(answers)).toEqual([false, false, true]);
});

test('a toast replaces the one before, its dismissal leaves the pinned ones, and no account sees another’s', async () => {
  // Unlike a browser, this document leaves the promise of a cancelled animation unhandled.
  vi.spyOn(Animation.prototype, 'cancel').mockImplementation(Animation.prototype.pause);
  let showToast: ShowToast = () => {};
  function Screen() {
    showToast = useShowToast();
    return ['One', 'Two'].map((text) => (
      <button key={text} onClick={() => showToast({ kind: 'info', text })}>
        {text}
      </button>
    ));
  }
  const pinned = [{ key: 'p', notice: { kind: 'error', text: 'Pinned' }, onDismiss() {} }] as const;
  const account = new AbortController();
  const screenOf = ({ signal }: AbortController) => (
    <ToastProvider account={signal} pinned={pinned}>
      <Screen />
    </ToastProvider>
  );
  const { container, render } = await mount(screenOf(account));
  const toasts = () => [...document.querySelectorAll('.tamb-kit-toast')];
  const texts = () => toasts().map(({ textContent }) => textContent);
  for (const button of container.querySelectorAll('button')) await act(async () => button.click());
  expect(texts()).toEqual(['Pinned', 'Two']);
  const dismissNewest = () => toasts()[1]!.querySelector('button')!.click();
  await act(async () => {
    showToast({ kind: 'info', text: 'Three' });
    // The toast before is still shown, and is dismissed at this moment.
    dismissNewest();
  });
  expect(texts()).toEqual(['Pinned', 'Three']);
  await act(async () => dismissNewest());
  expect(texts()).toEqual(['Pinned']);

  await act(async () => showToast({ kind: 'info', text: 'Four' }));
  const spent = toasts()[1];
  await act(async () => {
    dismissNewest();
    showToast({ kind: 'info', text: 'Five' });
  });
  expect(texts()).toEqual(['Pinned', 'Five']);
  // A reused toast would have no timeout of its own, and stay.
  expect(toasts()[1]).not.toBe(spent);

  await act(async () => container.querySelector('button')!.click());
  const tellLate = showToast;
  account.abort();
  await render(screenOf(new AbortController()));
  expect(texts()).toEqual(['Pinned']);
  await act(async () => showToast({ kind: 'info', text: 'Next' }));
  await act(async () => tellLate({ kind: 'error', text: 'Late' }));
  expect(texts()).toEqual(['Pinned', 'Next']);
});

test('the box is asked to remove only its own trays, which go at once, and one that it keeps comes back', async () => {
  let ofBox: BoxTray[] = [
    { id: 't', kind: 'error', agentId: 'a', createdAt: 1, title: 'Failed', detail: '' },
  ];
  const refusal = Promise.withResolvers<null>();
  const source = {
    getTrays: vi.fn(async () => ofBox),
    dismissTray: vi.fn(() => refusal.promise),
    async clearTrays() {
      ofBox = [];
      return null;
    },
  };
  const trays = createTraysStore({ source, clock: realClock });
  const shown = () => [shownValue(trays.snapshots.get())?.length, trays.turnFailures.get().length];
  const failure = {
    agentId: 'b',
    sessionId: '',
    turnId: '2',
    summary: '',
    failedAtMs: 1,
    code: 'timeout',
  } as const;
  trays.refresh();
  trays.ingestTurnFailure({ ...failure, turnId: '1' });
  trays.ingestTurnFailure(failure);
  await expect.poll(shown).toEqual([1, 1]);

  await trays.dismiss(turnTrayId(failure));
  const dismissal = trays.dismiss('t');
  expect(shown()).toEqual([0, 0]);
  trays.refresh();
  await source.getTrays.mock.results.at(-1)?.value;
  await new Promise(setImmediate);
  expect(shown()).toEqual([0, 0]);
  refusal.reject(new Error('No.'));
  await expect(dismissal).rejects.toThrow('No.');
  await expect.poll(shown).toEqual([1, 0]);
  expect(source.dismissTray).toHaveBeenCalledOnce();
  await trays.clear();
  expect(shown()).toEqual([0, 0]);
});
