import type { Readable, Writable } from 'node:stream';
import { createListeners, type Listeners, type Stop } from '../../../foundation/ports/listeners.ts';
import type { Commands, Events } from './protocol.ts';

/** One line of commands and events: to the browser as a whole, or to a single page or frame. */
export interface Session {
  /** Rejects with a `DevToolsError`, also when the page or the browser goes away before it answers. */
  send<Method extends keyof Commands>(
    method: Method,
    ...params: Commands[Method]['params'] extends undefined ? [] : [Commands[Method]['params']]
  ): Promise<Commands[Method]['result']>;
  /** The same for commands whose failure changes nothing, such as those to a page that may be closing. */
  tell<Method extends keyof Commands>(
    method: Method,
    ...params: Commands[Method]['params'] extends undefined ? [] : [Commands[Method]['params']]
  ): void;
  on<Name extends keyof Events>(name: Name, fn: (event: Events[Name]) => void): Stop;
  onEnded(fn: () => void): Stop;
}

export interface DevTools {
  browser: Session;
  session(id: string): Session;
}

export class DevToolsError extends Error {
  override name = 'DevToolsError';
}

/** Nobody is there any more to answer. */
export class TargetGoneError extends DevToolsError {
  constructor(method: string) {
    super(`${method}: the target is gone`);
  }
}

type Waiting = {
  method: string;
  sessionId: string | undefined;
  resolve(result: never): void;
  reject(error: Error): void;
};
type Incoming = {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: unknown;
  result?: never;
  error?: { message: string };
};

/** Speaks over the pipe that the browser was started with: JSON texts, each ended by a zero byte. */
export function createDevTools(pipe: { input: Writable; output: Readable }): DevTools {
  const waiting = new Map<number, Waiting>();
  const sessions = new Map<string | undefined, LiveSession>();
  let lastId = 0;
  let hasEnded = false;

  const end = (sessionId: string | undefined) => {
    for (const [id, call] of waiting) {
      if (sessionId !== undefined && call.sessionId !== sessionId) continue;
      waiting.delete(id);
      call.reject(new TargetGoneError(call.method));
    }
    const session = sessions.get(sessionId);
    sessions.delete(sessionId);
    session?.ended.tell();
  };
  const endAll = () => {
    if (hasEnded) return;
    hasEnded = true;
    // The browser's own session is the oldest, so that its end is known before that of any page.
    for (const id of [...sessions.keys()]) end(id);
  };

  const send = (sessionId: string | undefined, method: string, params: unknown) =>
    new Promise<never>((resolve, reject) => {
      if (hasEnded || !sessions.has(sessionId)) return reject(new TargetGoneError(method));
      lastId += 1;
      waiting.set(lastId, { method, sessionId, resolve, reject });
      pipe.input.write(`${JSON.stringify({ id: lastId, sessionId, method, params })}\0`);
    });

  const open = (id: string | undefined): LiveSession => {
    const existing = sessions.get(id);
    if (existing) return existing;
    const events = new Map<string, Listeners<[never]>>();
    const ended = createListeners();
    const session: LiveSession = {
      events,
      ended,
      send: (method, ...[params]) => send(id, method, params),
      tell: (method, ...[params]) => void send(id, method, params).catch(ignoreDevToolsError),
      on(name, fn) {
        const listeners = events.get(name) ?? createListeners<[never]>();
        events.set(name, listeners);
        return listeners.add(fn);
      },
      onEnded: ended.add,
    };
    sessions.set(id, session);
    return session;
  };

  const receive = (text: string) => {
    const message = JSON.parse(text) as Incoming;
    if (message.id !== undefined) {
      const call = waiting.get(message.id);
      waiting.delete(message.id);
      if (message.error) call?.reject(new DevToolsError(`${call.method}: ${message.error.message}`));
      else call?.resolve(message.result as never);
      return;
    }
    if (!message.method) return;
    sessions
      .get(message.sessionId)
      ?.events.get(message.method)
      ?.tell(message.params as never);
    if (message.method === 'Target.detachedFromTarget')
      end((message.params as Events['Target.detachedFromTarget']).sessionId);
  };

  readTexts(pipe.output, receive);
  pipe.output.on('close', endAll);
  // A write may meet a browser that has just died; the other end then closes too.
  pipe.input.on('error', endAll);
  return { browser: open(undefined), session: open };
}

interface LiveSession extends Session {
  events: Map<string, Listeners<[never]>>;
  ended: Listeners<[]>;
}

export function ignoreDevToolsError(error: unknown): void {
  if (!(error instanceof DevToolsError)) throw error;
}

function readTexts(output: Readable, receive: (text: string) => void): void {
  let parts: Buffer[] = [];
  output.on('data', (data: Buffer) => {
    let start = 0;
    for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
      parts.push(data.subarray(start, end));
      const text = parts.length === 1 ? parts[0]! : Buffer.concat(parts);
      parts = [];
      start = end + 1;
      receive(text.toString());
    }
    if (start < data.length) parts.push(data.subarray(start));
  });
}
