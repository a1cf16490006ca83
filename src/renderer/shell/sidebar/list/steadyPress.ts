import { elementOf, subjectAt } from '../rowActions.ts';
import type { Subject } from '../sidebarState.ts';

/** How far a press may move before it becomes a drag. */
const CLICK_PX = 6;
/** Nobody sees a row, decides to press it and presses in less. */
const REACTION_MS = 300;

interface Under {
  subject: Subject | null;
  /** What lay under the pointer until another row moved there. */
  before: { subject: Subject | null; untilMs: number } | null;
}

const nothing: Under = { subject: null, before: null };
let under = nothing;

/** To be called when the user scrolls, or the pointer leaves the list: what comes to it then is what they see and want. */
export function forgetPointer(): void {
  under = nothing;
}

/** To be called with each `pointerover` and `pointermove`: a Bot that says something moves to the top, and others down. */
export function followPointer({ type, target, timeStamp }: PointerEvent): void {
  const subject = subjectAt(target);
  // When the mouse itself moves onto a row, a `pointermove` follows the `pointerover` at once.
  if (type === 'pointermove') under = { subject, before: null };
  else if (subject?.id !== under.subject?.id)
    under = { subject, before: { subject: meantAt(timeStamp) ?? under.subject, untilMs: timeStamp } };
}

const meantAt = (nowMs: number) =>
  under.before && nowMs - under.before.untilMs < REACTION_MS ? under.before.subject : null;

/**
 * Rows change places while somebody presses one, since a press makes the page draw what it still owes. The browser then
 * tells of a click on another row, or of none. To be called with each press; the click goes to the row that was meant.
 */
export function steadyPress(press: PointerEvent): void {
  const subject = (press.pointerType !== 'touch' && meantAt(press.timeStamp)) || subjectAt(press.target);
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
