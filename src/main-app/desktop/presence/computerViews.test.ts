import { expect, test } from 'vitest';
import { createRuntimeDouble } from '../../../desktop-runtime/double/runtimeDouble.ts';
import { createComputerViews } from './computerViews.ts';

test('the box counts as watched until the last page that shows its screen closes it or ends', async () => {
  const { runtime, page, settled } = createRuntimeDouble();
  const open = () => runtime.windows.open({ title: 'App', content: { width: 800, height: 600 }, page: {} });
  const [main, popout] = [open(), open()];
  let isLookedAt = false;
  const views = createComputerViews({
    pages: { appWindowOf: runtime.windows.of },
    boxPresence: { noteComputerOpen: async (isOpen) => void (isLookedAt = isOpen) },
  });
  const look = async (act: () => unknown) => {
    await act();
    await settled();
    return isLookedAt;
  };
  expect(await look(() => views.note(main.page, true))).toBe(true);
  expect(await look(() => views.note(popout.page, true))).toBe(true);
  expect(await look(() => views.note(main.page, false))).toBe(true);
  expect(await look(() => popout.destroy())).toBe(false);
  expect(await look(() => views.note(main.page, true))).toBe(true);
  expect(await look(() => page(main.page).crash())).toBe(false);
});
