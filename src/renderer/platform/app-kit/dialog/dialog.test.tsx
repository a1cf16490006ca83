import { act } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { shellCovers } from '../../overlays/shellCovers.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { KitDialogAction, KitDialogActions } from './actions.tsx';
import { confirmDialog, declineQuestions, lateFailures } from './ask.ts';
import { KitDialog, KitDialogClose } from './KitDialog.tsx';
import { KitQuestions } from './KitQuestions.tsx';

const buttonNamed = (name: string) =>
  [...document.querySelectorAll('button')].find(
    (button) => button.getAttribute('aria-label') === name || button.textContent?.includes(name),
  )!;
const press = (name: string) => act(async () => buttonNamed(name).click());

test('modal dialogs cover every region of the window until the last one has gone', async () => {
  const region = <section data-shell-region="sidebar" />;
  const open = (names: string[], modal = true) => (
    <>
      {region}
      {names.map((name) => (
        <KitDialog key={name} open modal={modal} aria-label={name}>
          {name}
        </KitDialog>
      ))}
    </>
  );
  const { render } = await mount(open(['one'], false));
  expect([...shellCovers.covered()]).toEqual([]);
  await render(open(['two', 'three']));
  expect(shellCovers.coveringSurfaces('sidebar')).toEqual(['two', 'three']);
  await render(open(['two']));
  expect(shellCovers.coveringSurfaces('sidebar')).toEqual(['two']);
  await render(region);
  expect([...shellCovers.covered()]).toEqual([]);
});

test('a dialog’s main action has the focus, unless it is still pending', async () => {
  const dialog = (pending: boolean) => (
    <KitDialog key={String(pending)} open aria-label="Share">
      <KitDialogClose />
      <KitDialogActions>
        <KitDialogAction>Later</KitDialogAction>
        <KitDialogAction variant="primary" isPending={pending}>
          Share
        </KitDialogAction>
      </KitDialogActions>
    </KitDialog>
  );
  const { render } = await mount(dialog(false));
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('Share'));
  await render(dialog(true));
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('Later'));
});

test('a close button with its own onClose doesn’t close the dialog itself', async () => {
  const [onOpenChange, onClose, onClick] = [vi.fn(), vi.fn(), vi.fn()];
  const dialog = (close: object) => (
    <KitDialog open onOpenChange={onOpenChange} aria-label="Share">
      <KitDialogClose {...close} />
    </KitDialog>
  );
  const { render } = await mount(dialog({ onClose, onClick }));
  await press('Close');
  expect([onClose, onClick, onOpenChange].map((fn) => fn.mock.calls.length)).toEqual([1, 0, 0]);
  await render(dialog({ onClick }));
  await press('Close');
  expect([onClick.mock.calls.length, onOpenChange.mock.calls[0]?.[0]]).toEqual([1, false]);
});

test('a question stays open until its action succeeds, and other questions wait for it', async () => {
  await mount(<KitQuestions />);
  const perform = vi
    .fn<(choice: string | null) => Promise<string | null>>()
    .mockResolvedValueOnce('Otis is busy')
    .mockResolvedValueOnce(null);
  const choices = { label: 'Files', options: [{ value: 'keep', label: 'Keep' }] };
  const spec = { title: 'Delete Otis?', confirmLabel: 'Delete' };
  let answers: Promise<unknown>[] = [];
  await act(async () => {
    answers = [
      confirmDialog({ ...spec, perform, choices }),
      confirmDialog({ title: 'Done', confirmLabel: 'Fine' }),
      confirmDialog({ ...spec, declineWhenBusy: true }),
    ];
  });
  await press('Delete');
  expect(document.querySelector('[role="alert"]')?.textContent).toBe('Otis is busy');
  await press('Delete');
  expect([await answers[0], await answers[2]]).toEqual([true, false]);
  expect(perform.mock.calls).toEqual([['keep'], ['keep']]);
  await vi.waitFor(() => expect(buttonNamed('Fine')).toBeTruthy());
  await press('Fine');
  await answers[1];
});

test('a question with several choices can’t be confirmed before the user picks one', async () => {
  await mount(<KitQuestions />);
  const perform = vi.fn(async () => null);
  const options = ['keep', 'delete'].map((value) => ({ value, label: value }));
  let answer: Promise<unknown> | undefined;
  await act(async () => {
    const choices = { label: 'Files', options };
    answer = confirmDialog({ title: 'Delete Otis?', confirmLabel: 'Delete', perform, choices });
  });
  expect(buttonNamed('Delete').disabled).toBe(true);
  await act(async () => document.querySelectorAll<HTMLElement>('[role="radio"]')[1]!.click());
  await press('Delete');
  await answer;
  expect(perform).toHaveBeenCalledWith('delete');
});

test('if a question’s action removes the button that opened it, no other button gets the focus', async () => {
  const page = (isAsked: boolean) => (
    <>
      <button type="button">Juniper</button>
      <KitDialog open={isAsked} aria-label="Earlier">
        <KitDialogClose />
      </KitDialog>
      <KitQuestions />
    </>
  );
  const { render } = await mount(page(false));
  buttonNamed('Juniper').focus();
  await render(page(true));
  await render(page(false));
  await vi.waitFor(() => expect(document.activeElement).toBe(buttonNamed('Juniper')));

  const leave = document.body.appendChild(document.createElement('button'));
  const ask = async (perform: () => void) => {
    leave.focus();
    const spec = { title: 'Leave?', confirmLabel: 'Yes', perform: async () => (perform(), null) };
    await act(async () => void confirmDialog(spec));
    await press('Yes');
    await vi.waitFor(() => expect(document.querySelector('[role="alertdialog"]')).toBeNull());
  };
  await ask(() => {});
  expect(document.activeElement).toBe(leave);
  await ask(() => leave.remove());
  expect(document.activeElement).toBe(document.body);
});

test('a double click on a question’s button runs its action only once', async () => {
  vi.spyOn(Element.prototype, 'getAnimations').mockReturnValue([
    { finished: new Promise(() => {}) } as unknown as Animation,
  ]);
  onTestFinished(() => {
    declineQuestions();
  });
  await mount(<KitQuestions />);
  const perform = vi.fn(async () => null);
  await act(async () => void confirmDialog({ title: 'Delete Otis?', confirmLabel: 'Delete', perform }));
  const button = buttonNamed('Delete');
  for (const _ of ['first', 'second']) await act(async () => button.click());
  expect(perform).toHaveBeenCalledOnce();
});

test.each([
  ['can be left after five seconds, and what then fails is told', {}, 'stays', 'told'],
  ['tells nobody who has signed in since', {}, 'leaves', 'untold'],
  ['stays where it says so', { staysWhileBusy: true }, 'stays', 'held'],
])('a question whose action hangs %s', async (_, spec, account, outcome) => {
  vi.useFakeTimers();
  onTestFinished(() => {
    vi.useRealTimers();
    declineQuestions();
  });
  await mount(<KitQuestions />);
  const work = Promise.withResolvers<string>();
  const answer = vi.fn();
  const title = 'Delete Otis?';
  void confirmDialog({ title, confirmLabel: 'Delete', perform: () => work.promise, ...spec }).then(answer);
  await act(async () => {});
  const escape = () =>
    act(async () => {
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    });
  await press('Delete');
  await act(() => vi.advanceTimersByTimeAsync(4900));
  await escape();
  expect(answer).not.toHaveBeenCalled();
  await act(() => vi.advanceTimersByTimeAsync(200));
  await escape();
  expect(answer.mock.calls).toEqual(outcome === 'held' ? [] : [[false]]);

  if (account === 'leaves') declineQuestions();
  await act(async () => work.resolve('Otis is busy'));
  expect(lateFailures.get()).toMatchObject(outcome === 'told' ? [{ title, failure: 'Otis is busy' }] : []);
  expect(document.querySelector('[role="alert"]') !== null).toBe(outcome === 'held');
});
