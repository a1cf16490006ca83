import { errorMessage } from '../../../foundation/errors/errorText.ts';
import { createEvents } from '../../../foundation/ports/listeners.ts';
import { copyValue } from '../../../foundation/ports/crossingValue.ts';
import { decodeValue, encodeValue } from '../../../foundation/ports/valueCodec.ts';
import type { Channels, Sender } from '../../contract/channels.ts';
import type { Page } from '../../contract/pages.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import type { AppWindow } from '../../contract/windows.ts';
import type { LoopbackServer } from '../loopback/loopbackServer.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';
import type { PageHandle } from '../pages/pageHandle.ts';
import type { PortRouter } from '../ports/portRouter.ts';
import { KEY_HEADER, NOW_PATH, type ToBridge } from './messages.ts';
import { createPageBridge, type PageBridge } from './pageBridge.ts';

export interface BridgedChannels extends Channels {
  /** The runtime's own questions also carry a value. */
  serveNow(channel: string, fn: (from: Sender, value: Value) => Value): void;
  /** From here on the page can be told things, which wait for its first document. */
  adopt(handle: PageHandle): void;
  /** Puts the bridge into a page that is held before its first script. */
  attach(handle: PageHandle, target: LiveTarget): void;
  /** Answers a page that waits; null for a request that isn't its bridge's. */
  answerNow(handle: PageHandle, path: string, headers: Record<string, string>): Response | null;
  forget(page: Page): void;
}

export interface ChannelsParts {
  router: PortRouter;
  loopback(): LoopbackServer;
  windowOf(page: Page): AppWindow | null;
}

export function createChannels({ router, loopback, windowOf }: ChannelsParts): BridgedChannels {
  const handlers = new Map<string, (from: Sender, value: Value) => Promise<Value>>();
  const nowHandlers = new Map<string, (from: Sender, value: Value) => Value>();
  const notes = createEvents<string, [Sender, Value]>();
  const bridges = new Map<Page, PageBridge>();

  const senderOf = ({ page }: PageHandle): Sender => ({
    page,
    frame: { url: page.url, isTop: true },
    window: windowOf(page),
  });

  const runCall = async (handle: PageHandle, channel: string, value: Value) => {
    const handler = handlers.get(channel);
    if (!handler) throw new Error(`channel "${channel}" has no handler`);
    return handler(senderOf(handle), value);
  };
  const answerWith = async (answer: (message: ToBridge) => void, id: number, work: Promise<Value>) => {
    try {
      answer(['answer', id, await work]);
    } catch (error) {
      answer(['refusal', id, errorMessage(error)]);
    }
  };

  const createBridge = (handle: PageHandle): PageBridge => {
    const bridge = createPageBridge({
      handle,
      router,
      loopback,
      hear(message, answer) {
        if (message[0] === 'call')
          void answerWith(answer, message[1], runCall(handle, message[2], message[3]));
        else if (message[0] === 'path') void answerWith(answer, message[1], bridge.pathOf(message[2]));
        else if (message[0] === 'note') notes.tell(message[1], senderOf(handle), message[2]);
      },
    });
    return bridge;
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
      // A value that can't cross is refused here, where the caller still hears of it.
      const copy = copyValue(value);
      if (page.isGone) for (const port of ports) port.close();
      else bridges.get(page)?.tell(channel, copy, ports);
    },
    tellAll(channel, value) {
      const copy = copyValue(value);
      for (const bridge of bridges.values()) bridge.tell(channel, copy, []);
    },
    adopt: (handle) => void bridges.set(handle.page, createBridge(handle)),
    attach: ({ page }, target) => bridges.get(page)?.attach(target),
    answerNow(handle, path, headers) {
      if (!path.startsWith(NOW_PATH)) return null;
      const key = Object.entries(headers).find(([name]) => name.toLowerCase() === KEY_HEADER)?.[1];
      if (key === undefined || key !== bridges.get(handle.page)?.key)
        return new Response(null, { status: 403 });
      const [channel = '', value = 'null'] = path.slice(NOW_PATH.length).split('?').map(decodeURIComponent);
      const handler = nowHandlers.get(channel);
      if (!handler) return new Response(`channel "${channel}" has no handler`, { status: 404 });
      try {
        return new Response(encodeValue(handler(senderOf(handle), decodeValue(value))));
      } catch (error) {
        return new Response(String(error), { status: 500 });
      }
    },
    forget(page) {
      bridges.get(page)?.leave();
      bridges.delete(page);
    },
  };
}
