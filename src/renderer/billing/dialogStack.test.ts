// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';
import { createBillingDialogStack } from './dialogStack.ts';

function openedFromButton() {
  const opener = document.createElement('button');
  document.body.append(opener);
  onTestFinished(() => opener.remove());
  opener.focus();
  const focusComposer = vi.fn();
  return { opener, focusComposer, dialogs: createBillingDialogStack(focusComposer) };
}

test('only the view that was asked for last is shown, and its opener gets the focus back', async () => {
  const { opener, dialogs } = openedFromButton();
  dialogs.open('top-up');
  dialogs.open('auto-top-up');
  await vi.waitFor(() => expect(dialogs.state.get().request?.isMounted).toBe(true));
  expect(dialogs.state.get().request?.view).toBe('auto-top-up');

  const uncover = dialogs.cover();
  expect(dialogs.state.get().isCovered).toBe(true);
  uncover();
  expect(dialogs.state.get().isCovered).toBe(false);

  opener.blur();
  dialogs.dismiss();
  expect(dialogs.state.get()).toMatchObject({ request: null, isReturningFocus: true });
  await vi.waitFor(() => expect(dialogs.state.get().isReturningFocus).toBe(false));
  expect(document.activeElement).toBe(opener);
});

test('where nothing takes the focus back, the stack gives up', async () => {
  const { opener, dialogs, focusComposer } = openedFromButton();
  dialogs.open('top-up');
  opener.toggleAttribute('inert', true);
  opener.blur();
  dialogs.dismiss();
  await vi.waitFor(() => expect(dialogs.state.get().isReturningFocus).toBe(false), { timeout: 3_000 });
  expect(document.activeElement).toBe(document.body);
  expect(focusComposer).not.toHaveBeenCalled();
});
