import { type FrameLoss, frameLoss } from '../../../contracts/bridges/frameLoss.ts';
import { type FrameMenu, frameMenu } from '../../../contracts/bridges/frameMenu.ts';
import { frameShortcutNotice } from '../../../contracts/bridges/frameShortcuts.ts';
import type { Stop } from '../../../foundation/ports/listeners.ts';
import {
  CONTENT_SANDBOX,
  contentIn,
  contentSchemeIn,
  frameAddressOf,
} from '../../../foundation/frames/contentFrames.ts';
import { frameAllow } from '../../../foundation/frameAllow.ts';
import { SHORTCUTS_WANTED, shortcutOffer } from '../../../foundation/frames/shortcutNotices.ts';
import type { KeyPress } from '../../../foundation/shortcutKey.ts';
import { isOfferedPress, offeredChords } from '../input/offeredChords.ts';
import './contentFrame.css';

/** The page's hold on a frame with content that isn't ours. */
export interface ContentFrameHandle {
  readonly element: HTMLIFrameElement;
  /** Whether this very frame has the focus. Ask before anything that would take the focus from something else. */
  hasFocus(): boolean;
  /**
   * Whether the user has just done something in this very frame. Ask before anything that only the user may cause, such
   * as opening a link.
   */
  hasFreshGesture(): boolean;
  /**
   * The page doesn't hear the frame's keys, so the content reports Escape. This counts only while the frame has the
   * focus: from any other, a made-up Escape could close dialogs.
   */
  passEscape(): void;
  /** The same for a shortcut of the app's. */
  passKey(press: KeyPress): void;
  /** The content sees the whole message, so leave out anything that it mustn't know. */
  post(message: unknown, transfer?: Transferable[]): void;
}

export interface ContentFrameEvents {
  /** Any content can say anything: check the message, and what it asks for. */
  onMessage?: ((message: unknown, frame: ContentFrameHandle) => void) | undefined;
  /** The frame shows nothing any more, and only a new one will. */
  onLost?: ((reason: FrameLoss['reason']) => void) | undefined;
}

/** The attributes of a new frame for this content, such as `tamb-canvas://…`. */
export function contentFrameAttributes(address: string) {
  const scheme = contentSchemeIn(address);
  if (!scheme) throw new TypeError(`${address} can't be shown in a content frame`);
  const id = crypto.getRandomValues(new Uint8Array(12)).toHex();
  return { src: frameAddressOf(address, id), sandbox: CONTENT_SANDBOX[scheme], allow: frameAllow() };
}

/** Hears a frame until stopped. All such frames share one origin, "null", so a sender is known by its window alone. */
export function followContentFrame(
  element: HTMLIFrameElement,
  events: ContentFrameEvents,
): { frame: ContentFrameHandle; stop: Stop } {
  const hasFocus = () => document.activeElement === element;
  const press = (init: KeyboardEventInit) => {
    if (hasFocus())
      element.dispatchEvent(new KeyboardEvent('keydown', { ...init, bubbles: true, cancelable: true }));
  };
  const frame: ContentFrameHandle = {
    element,
    hasFocus,
    // A click in the frame gives both.
    hasFreshGesture: () => navigator.userActivation.isActive && hasFocus(),
    passEscape: () => press({ key: 'Escape' }),
    passKey: press,
    post: (message, transfer) => element.contentWindow?.postMessage(message, '*', transfer),
  };
  let proof: string | undefined;
  let stopOffering: Stop | undefined;
  // A canvas passes them on by messages of its own. Whoever asks there is the content, as another document may be.
  const isCanvas = contentIn(element.src)?.scheme === 'tamb-canvas';
  const offerShortcuts = (asked: { proof: string }) => {
    if (stopOffering || isCanvas) return;
    ({ proof } = asked);
    const offer = () => frame.post(shortcutOffer(offeredChords.get()));
    offer();
    stopOffering = offeredChords.subscribe(offer);
  };
  const hear = ({ source, data }: MessageEvent) => {
    if (!source || source !== element.contentWindow) return;
    const notice = frameShortcutNotice.check(data, []);
    if (!notice.ok) events.onMessage?.(data, frame);
    else if (notice.value.type === SHORTCUTS_WANTED) offerShortcuts(notice.value);
    else if (notice.value.proof === proof && isOfferedPress(notice.value.press)) press(notice.value.press);
  };
  addEventListener('message', hear);
  const stopWatching = globalThis.tamb.frames.onLost((value) => {
    const loss = frameLoss.check(value, []);
    if (loss.ok && loss.value.url === element.src) events.onLost?.(loss.value.reason);
  });
  const stopMenus = globalThis.tamb.frames.onMenu((value) => {
    const menu = frameMenu.check(value, []);
    if (menu.ok && menu.value.url === element.src) askForMenu(element, menu.value);
  });
  return {
    frame,
    stop() {
      removeEventListener('message', hear);
      stopOffering?.();
      stopWatching();
      stopMenus();
    },
  };
}

/** Repeats the frame's event in the page. Code that then asks what there is to copy gets the words. */
function askForMenu(element: HTMLIFrameElement, { x, y, words }: FrameMenu): void {
  const { left, top, width } = element.getBoundingClientRect();
  // A frame may be drawn smaller than it is.
  const scale = width / element.offsetWidth;
  const giveWords = (event: ClipboardEvent) => {
    event.stopPropagation();
    event.clipboardData?.setData('text/plain', words);
  };
  element.addEventListener('copy', giveWords);
  element.dispatchEvent(
    new MouseEvent('contextmenu', {
      bubbles: true,
      cancelable: true,
      clientX: left + x * scale,
      clientY: top + y * scale,
    }),
  );
  element.removeEventListener('copy', giveWords);
}
