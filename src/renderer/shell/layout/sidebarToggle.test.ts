import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createSidebarToggle } from './sidebarToggle.ts';

function narrowWindow({ canResize = true, isMaximized = false } = {}) {
  const window = { width: 640, isCollapsed: true };
  const toggle = createSidebarToggle({
    canResize,
    clock: createManualClock(),
    async resizeWidthBy(delta) {
      if (isMaximized) return 0;
      window.width += delta;
      return delta;
    },
  });
  const press = () =>
    toggle({
      layout: { expandedWidth: 280, isCollapsed: window.isCollapsed },
      windowWidth: window.width,
      paneWidth: 0,
      setLayout: ({ isCollapsed }) => void (window.isCollapsed = isCollapsed),
    });
  return { window, press };
}

test('the window grows once for the sidebar, and gives that back unless the user has resized it', async () => {
  const { window, press } = narrowWindow();
  await Promise.all([press(), press()]);
  expect(window).toEqual({ width: 760, isCollapsed: false });
  await press();
  expect(window).toEqual({ width: 640, isCollapsed: true });
  await press();
  window.width = 900;
  await press();
  expect(window).toEqual({ width: 900, isCollapsed: true });
});

test.each([{ isMaximized: true }, { canResize: false }])(
  'a window that can’t grow keeps its rail: %o',
  async (kind) => {
    const { window, press } = narrowWindow(kind);
    await press();
    expect(window).toEqual({ width: 640, isCollapsed: true });
  },
);
