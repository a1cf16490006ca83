import type { PanelHost } from './openPanel.ts';

/** Less is a click by a hand that isn't still. */
const DRAG_THRESHOLD_PX = 4;

/** Moves the panel with its mark. The click at the end of a drag doesn't count. */
export function dragByMark(
  mark: HTMLElement,
  host: Pick<PanelHost, 'movePanel' | 'endPanelMove'>,
  { root, onFailed }: { root: HTMLElement; onFailed(error: unknown): void },
): void {
  let drag: { pointerId: number; x: number; y: number; isUnderWay: boolean } | null = null;
  /** Only the newest place counts, however slow the window follows. */
  let next: { dx: number; dy: number } | null = null;
  let moving: Promise<void> | null = null;
  let isClickSwallowed = false;

  const follow = async () => {
    while (next) {
      const offset = next;
      next = null;
      await host.movePanel(offset);
    }
  };
  const move = () => (moving ??= follow().finally(() => (moving = null)));
  const end = async () => {
    await move();
    await host.endPanelMove();
  };
  const finish = (swallowsClick: boolean) => {
    const wasUnderWay = drag?.isUnderWay === true;
    drag = null;
    if (!wasUnderWay) return;
    isClickSwallowed = swallowsClick;
    delete root.dataset.dragging;
    end().catch(onFailed);
  };

  mark.addEventListener('pointerdown', ({ button, pointerId, screenX, screenY }) => {
    isClickSwallowed = false;
    if (button !== 0) return;
    drag = { pointerId, x: screenX, y: screenY, isUnderWay: false };
    mark.setPointerCapture(pointerId);
  });
  mark.addEventListener('pointermove', ({ pointerId, pointerType, screenX, screenY }) => {
    if (drag?.pointerId !== pointerId) return;
    const [dx, dy] = [Math.round(screenX - drag.x), Math.round(screenY - drag.y)];
    if (!drag.isUnderWay && Math.hypot(dx, dy) < DRAG_THRESHOLD_PX) return;
    drag.isUnderWay = true;
    root.dataset.dragging = 'true';
    next = { dx, dy };
    // The browser measures a touch from the window's corner, so the window waits where it is until the finger is up.
    if (pointerType !== 'touch') move().catch(onFailed);
  });
  mark.addEventListener('pointerup', () => finish(true));
  for (const lost of ['pointercancel', 'lostpointercapture'] as const)
    mark.addEventListener(lost, () => finish(false));
  mark.addEventListener(
    'click',
    (event) => {
      if (isClickSwallowed) event.stopImmediatePropagation();
      isClickSwallowed = false;
    },
    { capture: true },
  );
}
