import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { Handle } from '../../../foundation/clock.ts';
import { forwardWheelToCard } from '../../platform/content-frame/frameWheel.ts';
import { contentFrameAttributes, followContentFrame } from '../../platform/content-frame/openContentFrame.ts';
import { reduceVisualizationLoad, type VisualizationLoad, type VisualizationLoadEvent } from './loadState.ts';
import { armPointerRelease } from './pointerRelease.ts';
import { parseVisualizationFrameMessage } from './readMessage.ts';

export interface VisualizationEvents {
  onLoad(load: VisualizationLoad): void;
  /** Also called after the frame has loaded, as the user works with it. */
  onHeight(contentHeightPx: number): void;
  onState(state: string): void;
  onEngaged(isEngaged: boolean): void;
  /** This computer can't draw the frame in 3D. The frame may have another way to draw. */
  onWebGlMissing(): void;
  /** Its process was ended. */
  onLost(): void;
}

export interface OpenVisualization {
  frame: HTMLIFrameElement;
  close(): void;
}

/** A frame may have a library to read first. */
const starting = createDelayPolicy({ name: 'visualization-start', delayMs: 15_000 });
/** Charts often draw twice. */
const settling = createDelayPolicy({ name: 'visualization-settle', delayMs: 300 });

/** Opens a frame that belongs to no view, so that it can move from the chat to the large view. */
export function openVisualization(
  { address, title }: { address: string; title: string },
  events: VisualizationEvents,
): OpenVisualization {
  const { sandbox, ...attributes } = contentFrameAttributes(address);
  const frame = Object.assign(document.createElement('iframe'), attributes, {
    title,
    className: 'tamb-content-frame',
  });
  frame.setAttribute('sandbox', sandbox);

  let load: VisualizationLoad = { kind: 'loading', isOnScreen: false, errors: [] };
  let timer: Handle | null = null;
  const note = (event: VisualizationLoadEvent) => {
    const next = reduceVisualizationLoad(load, event);
    const hasElapsed = event.kind === 'elapsed';
    if (next === load && !hasElapsed) return;
    const isNewPhase = next.kind !== load.kind || hasElapsed;
    load = next;
    if (isNewPhase) {
      timer?.dispose();
      timer = next.kind === 'settled' ? null : waitIn(next.kind);
    }
    events.onLoad(next);
  };
  const waitIn = (kind: 'loading' | 'settling') =>
    (kind === 'loading' ? starting : settling).arm(() => note({ kind: 'elapsed' }));
  timer = waitIn('loading');

  const seen = new IntersectionObserver((changes) =>
    note({ kind: 'on-screen', isOnScreen: changes.at(-1)!.isIntersecting }),
  );
  seen.observe(frame);

  const pointer = armPointerRelease(frame, () => events.onEngaged(false));
  const { stop } = followContentFrame(frame, {
    onLost: events.onLost,
    onMessage(value, { passEscape }) {
      const message = parseVisualizationFrameMessage(value);
      if (!message) return undefined;
      switch (message.kind) {
        case 'height':
          events.onHeight(message.contentHeightPx);
          return note(message);
        case 'error':
          return note(message);
        case 'wheel':
          return forwardWheelToCard(frame, message);
        case 'hover':
          return pointer.arm();
        case 'engaged':
          return events.onEngaged(true);
        case 'webgl-missing':
          return events.onWebGlMissing();
        case 'escape':
          return passEscape();
        case 'state':
          return events.onState(message.state);
      }
    },
  });

  return {
    frame,
    close() {
      timer?.dispose();
      seen.disconnect();
      pointer.dispose();
      stop();
      frame.remove();
    },
  };
}
