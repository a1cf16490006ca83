import { errorMessage } from '../../foundation/errors/errorText.ts';
import { copyValue } from '../../foundation/ports/crossingValue.ts';
import { createEvents } from '../../foundation/ports/listeners.ts';
import { toMessagePort } from '../../foundation/ports/messagePort.ts';
import type { BridgeChannels, Channels, Sender } from '../contract/channels.ts';
import type { Page } from '../contract/pages.ts';
import type { Port } from '../../foundation/ports/port.ts';
import type { Value } from '../../foundation/ports/value.ts';
import type { AppWindow } from '../contract/windows.ts';
import type { Later } from './turns.ts';

export interface Told {
  channel: string;
  value: Value;
  ports: readonly MessagePort[];
}

/** One page's end of the bridge. */
export interface BridgeEnd {
  readonly page: Page;
  args: readonly string[];
  told: Told[];
  exposed: Record<string, Record<string, unknown>>;
  paths: WeakMap<File, string>;
  hear: ReturnType<typeof createEvents<string, [Value, readonly MessagePort[]]>>;
}

export const createBridgeEnd = (page: Page, args: readonly string[] = []): BridgeEnd => ({
  page,
  args,
  told: [],
  exposed: {},
  paths: new WeakMap(),
  hear: createEvents(),
});

export interface ChannelsParts {
  later: Later;
  ends(): BridgeEnd[];
  windowOf(page: Page): AppWindow | null;
}

export interface ChannelsDouble extends Channels {
  /** What a script finds in the bridge's world of the page, or in that of a frame in it. */
  bridgeOf(end: BridgeEnd, frameUrl?: string): BridgeChannels;
}

export function createChannels({ later, ends, windowOf }: ChannelsParts): ChannelsDouble {
  const handlers = new Map<string, (from: Sender, value: Value) => Promise<Value>>();
  const nowHandlers = new Map<string, (from: Sender) => Value>();
  const notes = createEvents<string, [Sender, Value]>();

  const handlerOf = <T>(all: Map<string, T>, channel: string): T => {
    const handler = all.get(channel);
    if (!handler) throw new Error(`channel "${channel}" has no handler`);
    return handler;
  };
  const deliver = (end: BridgeEnd, channel: string, value: Value, ports: readonly Port[]) => {
    const told = { channel, value: copyValue(value), ports: ports.map(toMessagePort) };
    end.told.push(told);
    later(() => {
      if (!end.page.isGone) end.hear.tell(channel, told.value, told.ports);
    });
  };

  return {
    serve(channel, fn) {
      if (handlers.has(channel)) throw new Error(`channel "${channel}" is served already`);
      handlers.set(channel, fn);
    },
    stop: (channel) => void handlers.delete(channel),
    serveNow: (channel, fn) => void nowHandlers.set(channel, fn),
    onNote: notes.on,
    tell(page, channel, value, ports = []) {
      const copy = copyValue(value);
      const end = ends().find((candidate) => candidate.page === page);
      if (end) deliver(end, channel, copy, ports);
      else for (const port of ports) port.close();
    },
    tellAll(channel, value) {
      const copy = copyValue(value);
      for (const end of ends()) deliver(end, channel, copy, []);
    },
    bridgeOf(end, frameUrl) {
      const { page } = end;
      const sender = (): Sender => {
        if (page.isGone) throw new Error('the page is gone');
        return {
          page,
          frame: { url: frameUrl ?? page.url, isTop: frameUrl === undefined },
          window: windowOf(page),
        };
      };
      return {
        args: end.args,
        async call(channel, value) {
          const [from, copy] = [sender(), copyValue(value)];
          try {
            return copyValue(await handlerOf(handlers, channel)(from, copy));
          } catch (error) {
            // Only the error's message reaches the page.
            throw new Error(errorMessage(error));
          }
        },
        callNow: (channel) => copyValue(handlerOf(nowHandlers, channel)(sender())),
        note(channel, value) {
          const [from, copy] = [sender(), copyValue(value)];
          later(() => notes.tell(channel, from, copy));
        },
        onTold: end.hear.on,
        pathOf: async (file) => end.paths.get(file) ?? null,
        expose: (name, api) => void (end.exposed[name] = api),
      };
    },
  };
}
