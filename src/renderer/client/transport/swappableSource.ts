import type { Handle } from '../../../foundation/clock.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import {
  type CoordinatorSource,
  createSourceMethods,
  type SourceLine,
  type TransportListener,
} from './source.ts';

/** One source over lines that come and go. */
export interface SwappableSource {
  source: CoordinatorSource;
  /** Switches to the line. Listeners hear what the line tells every new listener, and nothing more. */
  suspend(line: SourceLine): void;
  swap(line: SourceLine, options: { replacesPort: boolean }): void;
}

interface Subscription {
  begin(line: SourceLine): Handle;
  current: Handle;
}

export function createSwappableSource(first: SourceLine): SwappableSource {
  let current = first;
  const events = new Set<Subscription>();
  const transportStates = new Set<Subscription>();
  const transcriptSources = new Set<Subscription>();
  const connected = createListeners<Parameters<TransportListener>>();

  const follow = (all: Set<Subscription>, begin: Subscription['begin']): Handle => {
    const subscription = { begin, current: begin(current) };
    all.add(subscription);
    return {
      dispose() {
        if (all.delete(subscription)) subscription.current.dispose();
      },
    };
  };
  const suspend = (line: SourceLine) => {
    if (line === current) return;
    current = line;
    for (const all of [events, transportStates, transcriptSources])
      for (const subscription of all) {
        subscription.current.dispose();
        subscription.current = subscription.begin(line);
      }
  };

  return {
    source: {
      ...createSourceMethods((method, args, options) => current.call(method, args, options)),
      subscribe: (fn) => follow(events, (line) => line.subscribe(fn)),
      subscribeTransportState(fn) {
        const followed = follow(transportStates, (line) => line.subscribeTransportState(fn));
        const stop = connected.add(fn);
        return {
          dispose() {
            stop();
            followed.dispose();
          },
        };
      },
      subscribeTranscriptSource: (fn) =>
        follow(transcriptSources, (line) => line.subscribeTranscriptSource(fn)),
    },
    suspend,
    swap(line, { replacesPort }) {
      if (line === current) return;
      suspend(line);
      if (replacesPort) connected.tell('connected', 'port-replacement');
      else connected.tell('connected');
    },
  };
}
