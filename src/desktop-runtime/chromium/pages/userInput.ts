import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { KeyInput, Page, PageInput } from '../../contract/pages.ts';
import { BRIDGE_WORLD } from '../bridge/worldName.ts';
import type { Session } from '../browser/devtools.ts';
import clickWatch from './clickWatch.ts?script';
import type { Frames } from './frames.ts';
import inputWatch from './inputWatch.ts?script';
import type { LiveTarget } from './liveTarget.ts';
import { INPUT_BINDING, type SeenInput } from './pageInputs.ts';

/** What the user does in a page and its frames: with the keys, the pointer, and links that want a window. */
export interface UserInput extends Pick<Page, 'judgeKey' | 'onInput' | 'judgeNewWindow'> {
  readonly focusedFrameUrl: string | null;
  attach(target: LiveTarget): void;
  /** A frame that stands below another site's, and so is none of the target's own. */
  watchInner(frame: Session): void;
  hearFocus(hasFocus: boolean): void;
  /** Whether somebody keeps the key from the page. */
  keeps(key: KeyInput): boolean;
}

export function createUserInput(page: { readonly url: string }): UserInput {
  const inputs = createListeners<[PageInput]>();
  const newWindows = createListeners<[string]>();
  const keyJudges = new Set<(key: KeyInput) => boolean>();
  let hasFocus = false;
  /** The frame in which the user did something last; null for the page's own document. */
  let frameUrl: string | null = null;

  // Each judge hears of the key, whatever the others say.
  const keeps = (key: KeyInput) => [...keyJudges].filter((judge) => judge(key)).length > 0;

  const hear = (seen: SeenInput) => {
    if (seen.kind === 'input') inputs.tell(seen.input);
    else if (seen.kind === 'link') newWindows.tell(seen.url);
    else if (seen.kind === 'unjudged-key') keeps(seen.key);
    else if (frameUrl !== null) inputs.tell({ ...seen, url: frameUrl });
  };

  /** The document of a session, and the frames that share its process. */
  const watch = (session: Session, frames: Frames) => {
    const frameOf = new Map<number, string>();
    session.on('Runtime.executionContextCreated', ({ context }) => {
      if (context.name === BRIDGE_WORLD) frameOf.set(context.id, context.auxData.frameId);
    });
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
      frameOf.delete(executionContextId);
    });
    session.on('Runtime.executionContextsCleared', () => frameOf.clear());
    session.tell('Runtime.addBinding', { name: INPUT_BINDING, executionContextName: BRIDGE_WORLD });
    session.tell('Page.addScriptToEvaluateOnNewDocument', {
      source: `${inputWatch}\n;if (self !== top) {\n${clickWatch}\n}`,
      worldName: BRIDGE_WORLD,
      // A frame is held only once it has its first document.
      runImmediately: true,
    });
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      const frame = frameOf.get(executionContextId);
      if (name !== INPUT_BINDING || frame === undefined) return;
      frameUrl = frame === frames.topId ? null : frames.urlOf(frame);
      hear(JSON.parse(payload) as SeenInput);
    });
    session.on('Page.windowOpen', ({ url, userGesture }) => {
      // The window that the browser then opens is closed before it loads anything.
      if (userGesture) newWindows.tell(url);
    });
  };

  let own: Frames | null = null;
  return {
    get focusedFrameUrl() {
      return hasFocus ? (frameUrl ?? page.url) : null;
    },
    attach({ session, frames, onRemoteFrame }) {
      own = frames;
      watch(session, frames);
      onRemoteFrame((remote) => watch(remote.session, frames));
    },
    watchInner: (frame) => own && watch(frame, own),
    hearFocus: (next) => void (hasFocus = next),
    keeps,
    judgeKey(fn) {
      keyJudges.add(fn);
      return () => void keyJudges.delete(fn);
    },
    onInput: inputs.add,
    judgeNewWindow: newWindows.add,
  };
}
