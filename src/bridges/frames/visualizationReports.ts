import {
  CONTENT_INSET_PX,
  frameMessage,
  MOST_MESSAGE_CHARACTERS,
  MOST_STACK_CHARACTERS,
  POINTER_RELEASE_MESSAGE,
} from '../../foundation/frames/visualizationFrame.ts';
import { passOnPageShortcuts } from './pageShortcuts.ts';

/** Runs in a visualization before what a Bot wrote, and tells the page how it fares. */
const post = parent.postMessage.bind(parent) as (message: unknown, target: string) => void;
const say = (name: string, fields?: object) => post({ type: frameMessage(name), ...fields }, '*');

passOnPageShortcuts();

const tellError = (kind: string, error: unknown) => {
  const { message, stack } = error instanceof Error ? error : { message: String(error), stack: '' };
  say('error', {
    error: {
      kind,
      message: message.slice(0, MOST_MESSAGE_CHARACTERS),
      ...(stack && { stack: stack.slice(0, MOST_STACK_CHARACTERS) }),
    },
  });
};
addEventListener('error', ({ error, message }) => tellError('exception', error ?? message));
addEventListener('unhandledrejection', ({ reason }) => tellError('rejection', reason));
const logError = console.error.bind(console);
console.error = (...values: unknown[]) => {
  logError(...values);
  tellError('console', values.map(String).join(' '));
};

addEventListener('DOMContentLoaded', () => {
  const main = document.querySelector('main')!;
  const tellHeight = () =>
    say('height', {
      contentHeightPx: Math.max(0, Math.ceil(main.getBoundingClientRect().height) - 2 * CONTENT_INSET_PX),
    });
  new ResizeObserver(tellHeight).observe(main);
});

/** Whether anything on the event's path can still scroll in the wheel's direction. */
function scrolls({ deltaY }: WheelEvent, path: readonly EventTarget[]): boolean {
  return path.some((node) => {
    if (!(node instanceof Element) || node.scrollHeight <= node.clientHeight) return false;
    const isRoot = node === document.documentElement;
    if (!isRoot && !/auto|scroll/.test(getComputedStyle(node).overflowY)) return false;
    return deltaY < 0
      ? node.scrollTop > 0
      : Math.ceil(node.scrollTop) < node.scrollHeight - node.clientHeight;
  });
}
addEventListener(
  'wheel',
  (event) => {
    const { deltaMode, deltaX, deltaY, defaultPrevented } = event;
    // The page around the frame hears nothing of a wheel that turns over it.
    if (!defaultPrevented && !scrolls(event, event.composedPath()))
      say('wheel', { deltaMode, deltaX, deltaY });
  },
  { passive: true },
);

let pointed: Element | null = null;
addEventListener(
  'pointermove',
  ({ target }) => {
    if (!pointed) say('hover');
    pointed = target instanceof Element ? target : null;
  },
  true,
);
for (const kind of ['pointerdown', 'keydown']) addEventListener(kind, () => say('engaged'), true);

addEventListener('message', ({ source, data }: MessageEvent<{ type?: unknown } | null>) => {
  if (source !== parent || data?.type !== POINTER_RELEASE_MESSAGE) return;
  // The pointer has left too fast for the frame to notice, and a hint would stay open.
  for (const kind of ['pointerout', 'mouseout'])
    pointed?.dispatchEvent(new MouseEvent(kind, { bubbles: true }));
  for (let node = pointed; node; node = node.parentElement)
    for (const kind of ['pointerleave', 'mouseleave']) node.dispatchEvent(new MouseEvent(kind));
  pointed = null;
});
