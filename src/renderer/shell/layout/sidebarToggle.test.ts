import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createSidebarToggle } from './sidebarToggle.ts';

function narrowWindow({ canResize = true, isMaximized = false, isSlow = false, paneWidth = 0 } = {}) {
  const window = { width: 640, isCollapsed: true };
  const page = { width: 640 };
  let tell = () => {};
  const layOut = () => {
    page.width = window.width;
    tell();
  };
  const toggle = createSidebarToggle({
    canResize,
    clock: createManualClock(),
    async resizeWidthBy(delta) {
      if (isMaximized) return 0;
      window.width += delta;
      return delta;
    },
    async whenWidthIs(width) {
      if (!isSlow) layOut();
      if (page.width !== width) await new Promise<void>((resolve) => (tell = resolve));
    },
  });
  const press = () =>
    toggle({
      layout: { expandedWidth: 280, isCollapsed: window.isCollapsed },
      windowWidth: page.width,
      paneWidth,
      setLayout: ({ isCollapsed }) => void (window.isCollapsed = isCollapsed),
    });
  return { window, page, press, layOut };
}

test('the window widens once for the sidebar, and shrinks back unless the user has resized it', async () => {
  const { window, page, press } = narrowWindow();
  await Promise.all([press(), press()]);
  expect(window).toEqual({ width: 760, isCollapsed: false });
  await press();
  expect(window).toEqual({ width: 640, isCollapsed: true });
  await press();
  window.width = page.width = 900;
  await press();
  expect(window).toEqual({ width: 900, isCollapsed: true });
});

test.each([{ isMaximized: true }, { canResize: false }])(
  'a window that can’t grow keeps the sidebar collapsed, unless only the info pane is in the way: %o',
  async (kind) => {
    const { window, page, press } = narrowWindow({ ...kind, paneWidth: 320 });
    await press();
    expect(window).toEqual({ width: 640, isCollapsed: true });
    window.width = page.width = 960;
    await press();
    expect(window).toEqual({ width: 960, isCollapsed: false });
  },
);

test('presses on the sidebar button are ignored until the page has its new width', async () => {
  const { window, press, layOut } = narrowWindow({ isSlow: true });
  const first = press();
  await vi.waitFor(() => expect(window.isCollapsed).toBe(false));
  await press();
  expect(window).toEqual({ width: 760, isCollapsed: false });
  layOut();
  await first;
  const second = press();
  await vi.waitFor(() => expect(window).toEqual({ width: 640, isCollapsed: true }));
  layOut();
  await second;
});
