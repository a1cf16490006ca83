/**
 * The bridge's world and the page's own share the document and nothing else. An event that one dispatches there
 * reaches the other at once, with a copy of its data and with its ports. So each side can lend the other functions
 * and promises: what crosses is a number.
 */
export interface WorldDoor {
  /** Calls the function that the other side has lent under this number. */
  call(lent: number, args: readonly unknown[]): unknown;
  lend(fn: (...args: never[]) => unknown): number;
}

type Wire =
  | readonly ['plain', unknown]
  | readonly ['port', number]
  | readonly ['function', number]
  | readonly ['promise', number]
  | readonly ['list', readonly Wire[]]
  | readonly ['record', readonly (readonly [string, Wire])[]];

type Result = { kind: 'value'; wire: Wire } | { kind: 'error'; name: string; message: string };

/** What crosses. Only a call is answered, and at once. */
type Passing =
  | { kind: 'call'; lent: number; args: Wire }
  | { kind: 'reply'; result: Result }
  | { kind: 'settled'; promise: number; result: Result }
  | { kind: 'returned'; lent: number };

type Parcel<T> = Pick<MessageEvent<T>, 'data' | 'ports'>;

/** Taken before any script of the page could put something else in their place. */
const { MessageEvent, MessagePort, Promise, Error } = globalThis;
const listen = document.addEventListener.bind(document);
const dispatch = document.dispatchEvent.bind(document);

export function openDoor(name: string, side: 'bridge' | 'page'): WorldDoor {
  const there = `${name}-${side === 'bridge' ? 'page' : 'bridge'}`;
  const lentOut = new Map<number, (...args: never[]) => unknown>();
  const promised = new Map<number, PromiseWithResolvers<unknown>>();
  const borrowed = new FinalizationRegistry<number>((lent) => pass({ kind: 'returned', lent }, []));
  let lastNumber = 0;
  let reply: Parcel<{ result: Result }> | null = null;

  const pass = (passing: Passing, ports: MessagePort[]) =>
    void dispatch(new MessageEvent(there, { data: passing, ports }));

  const lend: WorldDoor['lend'] = (fn) => {
    lastNumber += 1;
    lentOut.set(lastNumber, fn);
    return lastNumber;
  };

  const promise = (work: Promise<unknown>) => {
    lastNumber += 1;
    const number = lastNumber;
    const settle = (get: () => unknown) => {
      const ports: MessagePort[] = [];
      pass({ kind: 'settled', promise: number, result: resultOf(get, ports) }, ports);
    };
    work.then(
      (value) => settle(() => value),
      (error) =>
        settle(() => {
          throw error;
        }),
    );
    return number;
  };

  const pack = (value: unknown, ports: MessagePort[]): Wire => {
    if (typeof value === 'function') return ['function', lend(value as () => unknown)];
    if (typeof value !== 'object' || value === null) return ['plain', value];
    if (value instanceof MessagePort) return ['port', ports.push(value) - 1];
    if (value instanceof Promise) return ['promise', promise(value)];
    if (Array.isArray(value)) return ['list', value.map((item) => pack(item, ports))];
    if (Object.getPrototypeOf(value) !== Object.prototype) return ['plain', value];
    return ['record', Object.entries(value).map(([key, member]) => [key, pack(member, ports)] as const)];
  };

  const unpack = (wire: Wire, ports: readonly MessagePort[]): unknown => {
    switch (wire[0]) {
      case 'plain':
        return wire[1];
      case 'port':
        return ports[wire[1]];
      case 'function':
        return borrow(wire[1]);
      case 'promise': {
        const awaited = Promise.withResolvers<unknown>();
        promised.set(wire[1], awaited);
        return awaited.promise;
      }
      case 'list':
        return wire[1].map((item) => unpack(item, ports));
      case 'record':
        return Object.fromEntries(wire[1].map(([key, member]) => [key, unpack(member, ports)]));
    }
  };

  const borrow = (lent: number) => {
    const fn = (...args: unknown[]) => call(lent, args);
    borrowed.register(fn, lent);
    return fn;
  };

  const resultOf = (get: () => unknown, ports: MessagePort[]): Result => {
    try {
      return { kind: 'value', wire: pack(get(), ports) };
    } catch (error) {
      const { name: errorName, message } = error instanceof Error ? error : new Error(String(error));
      return { kind: 'error', name: errorName, message };
    }
  };
  const read = (result: Result, ports: readonly MessagePort[]) => {
    if (result.kind === 'value') return unpack(result.wire, ports);
    throw Object.assign(new Error(result.message), { name: result.name });
  };

  const call = (lent: number, args: readonly unknown[]): unknown => {
    const ports: MessagePort[] = [];
    pass({ kind: 'call', lent, args: pack(args, ports) }, ports);
    const answer = reply;
    reply = null;
    if (!answer) throw new Error('the other side of the bridge is gone');
    return read(answer.data.result, answer.ports);
  };

  const take = ({ data, ports }: Parcel<Passing>) => {
    switch (data.kind) {
      case 'call': {
        const back: MessagePort[] = [];
        const fn = lentOut.get(data.lent) as (...args: unknown[]) => unknown;
        const run = () => fn(...(unpack(data.args, ports) as unknown[]));
        pass({ kind: 'reply', result: resultOf(run, back) }, back);
        break;
      }
      case 'reply':
        reply = { data, ports };
        break;
      case 'settled': {
        const awaited = promised.get(data.promise);
        promised.delete(data.promise);
        try {
          awaited?.resolve(read(data.result, ports));
        } catch (error) {
          awaited?.reject(error);
        }
        break;
      }
      case 'returned':
        lentOut.delete(data.lent);
    }
  };
  listen(`${name}-${side}`, (event) => take(event as MessageEvent<Passing>));

  return { call, lend };
}
