import { elementOf, subjectAt } from '../rowActions.ts';

/** As far as a press may move before it becomes a drag. */
const CLICK_PX = 6;

/**
 * Rows change places while somebody presses one, since a press makes the page draw what it still owes. The browser then
 * tells of a click on another row, or of none. To be called with each press; the click goes to the row that was meant.
 */
export function steadyPress(press: PointerEvent): void {
  const subject = subjectAt(press.target);
  if (subject?.kind !== 'agent' || press.button !== 0) return;
  const ended = new AbortController();
  const { signal } = ended;

  const onRelease = (release: PointerEvent) => {
    const isDrag = Math.hypot(release.clientX - press.clientX, release.clientY - press.clientY) >= CLICK_PX;
    if (isDrag || subjectAt(release.target)?.id === subject.id) return;
    const { ctrlKey, metaKey, shiftKey } = release;
    const click = new MouseEvent('click', { bubbles: true, detail: 1, ctrlKey, metaKey, shiftKey });
    const onClick = (event: MouseEvent) => {
      if (event !== click && event.detail > 0) event.stopPropagation();
    };
    window.addEventListener('click', onClick, { capture: true, signal });
    elementOf(subject)?.dispatchEvent(click);
  };
  window.addEventListener('pointerup', onRelease, { once: true, signal });
  // The next press may be anywhere in the window, and its click must arrive.
  window.addEventListener('pointerdown', () => ended.abort(), { capture: true, signal });
}
