import { VNC_INPUT_CHANNEL, VNC_INTERACTIVE_CHANNEL } from '../../contracts/bridges/guestChannels.ts';
import type { GuestContext } from './guestContext.ts';

export interface Gate {
  turn(on: boolean): void;
  isOn(): boolean;
  /** `start` runs each time the gate turns on. When it turns off, the signal aborts and the clean-up runs. */
  whileOn(start: (signal: AbortSignal) => (() => void) | void): void;
}

export interface Gates {
  interactivity: Gate;
  input: Gate;
}

function createGate({ guard }: Pick<GuestContext, 'guard'>): Gate {
  const starts: Parameters<Gate['whileOn']>[0][] = [];
  let open: AbortController | null = null;
  const run = (start: (typeof starts)[number], { signal }: AbortController) =>
    guard('vnc feature start failed', () => {
      const cleanUp = start(signal);
      if (cleanUp) signal.addEventListener('abort', () => guard('vnc feature stop failed', cleanUp));
    });
  return {
    turn(on) {
      if (on === (open !== null)) return;
      const before = open;
      open = on ? new AbortController() : null;
      before?.abort();
      if (open) for (const start of starts) run(start, open);
    },
    isOn: () => open !== null,
    whileOn(start) {
      starts.push(start);
      if (open) run(start, open);
    },
  };
}

/** A page begins as a preview: it gets nothing of the user's before the app has said so. */
export const createGates = (context: GuestContext): Gates => ({
  interactivity: createGate(context),
  input: createGate(context),
});

export function followEmbedder({ onFlag }: GuestContext, { interactivity, input }: Gates): void {
  let wantsInput = true;
  const turnOff = () => {
    input.turn(false);
    interactivity.turn(false);
  };
  onFlag(VNC_INTERACTIVE_CHANNEL, (isOn) => {
    if (!isOn) return turnOff();
    interactivity.turn(true);
    input.turn(wantsInput);
  });
  onFlag(VNC_INPUT_CHANNEL, (isOn) => {
    wantsInput = isOn;
    input.turn(interactivity.isOn() && isOn);
  });
  addEventListener('pagehide', turnOff, { once: true });
}
