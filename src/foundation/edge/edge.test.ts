import { expect, test, vi } from 'vitest';
import {
  rpcNumber,
  rpcObject,
  rpcOptional,
  rpcString,
  type StandardSchema,
} from '../validate/rpcValidator.ts';
import { type EdgeDeclaration, type HostTransport, type PageTransport, rpcMethod } from './declaration.ts';
import { createEdgeBridge, type EdgeMeasures } from './edgeBridge.ts';
import { EdgeDeclarationError, type EdgeHandlers, serveEdge } from './serveEdge.ts';

const methods = {
  renamePage: rpcMethod<{ title: string }>().args({ title: rpcString(), note: rpcOptional(rpcString()) }),
  countPages: rpcMethod<number>().args(rpcObject({ from: rpcNumber() })),
  closePages: rpcMethod().noArgs,
};
const declaration: EdgeDeclaration<typeof methods, { renamed: string; closed: number }> = {
  edge: 'pages',
  methods,
  hasEvents: true,
};

interface Caller {
  isOwnPage: boolean;
}

/** Host and page in one process. A call to a channel that nobody serves is rejected, as on the real line. */
function createLine(caller: Caller = { isOwnPage: true }) {
  const handlers = new Map<string, Parameters<HostTransport<Caller>['handle']>[1]>();
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  const page: PageTransport = {
    async invoke(channel, payload) {
      const handler = handlers.get(channel);
      if (!handler) throw new Error(`channel "${channel}" has no handler`);
      return handler(caller, payload);
    },
    on(channel, listener) {
      const all = listeners.get(channel) ?? new Set();
      listeners.set(channel, all.add(listener));
      return () => all.delete(listener);
    },
  };
  const host: HostTransport<Caller> = {
    handle: (channel, run) => void handlers.set(channel, run),
    removeHandler: (channel) => {
      if (!handlers.delete(channel)) throw new Error(`${channel} was not served`);
    },
    broadcast: (channel, payload) => listeners.get(channel)?.forEach((listener) => listener(payload)),
  };
  return { page, host };
}

const trust = {
  ownPages: { kind: 'require', test: (caller: Caller) => caller.isOwnPage, denial: 'Only for own pages.' },
} as const;

function serveTo({ host }: { host: HostTransport<Caller> }) {
  const ran = vi.fn<(args: unknown) => void>();
  const report = vi.fn();
  const handlers: EdgeHandlers<typeof methods, Caller, 'ownPages'> = {
    renamePage: {
      trust: 'ownPages',
      run: (args, _caller, { fail }) => {
        ran(args);
        if (args.title === 'taken') throw fail('pages/taken', 'Another page has this title.');
        return { title: args.title };
      },
    },
    countPages: { trust: 'ownPages', run: ({ from }) => Promise.reject(new Error(`no page ${from}`)) },
    closePages: { trust: 'ownPages', run: (args) => ran(args) },
  };
  return { ran, report, edge: serveEdge(declaration, { transport: host, trust, handlers, report }) };
}

test('a call passes only the declared arguments to the handler, and returns its result', async () => {
  const line = createLine();
  const { ran } = serveTo(line);
  const pages = createEdgeBridge(declaration, line.page);
  const withMore = { title: 'Plan', secret: 'unknown to the contract' };

  const renamed = await pages.renamePage(withMore);

  expect(renamed.title).toBe('Plan');
  expect(ran).toHaveBeenCalledExactlyOnceWith({ title: 'Plan' });
  expect(await pages.closePages()).toBeUndefined();
  expect(ran).toHaveBeenLastCalledWith({});
  // @ts-expect-error The declaration settles the types of both sides.
  await expect(pages.renamePage({ title: 1 })).rejects.toThrow();
});

test('each kind of failure reaches the caller with a code, a detail and the method', async () => {
  const line = createLine();
  const { edge } = serveTo(line);
  const pages = createEdgeBridge(declaration, line.page);
  const newerMethods = { ...methods, sortPages: rpcMethod().noArgs };
  const newer = createEdgeBridge({ edge: 'pages', methods: newerMethods, hasEvents: false }, line.page);
  const failure = (code: string, detail: string) => ({ code, detail });

  await expect(pages.renamePage({ title: 1 } as never)).rejects.toMatchObject({
    ...failure('edge/invalid-arguments', 'args.title: must be string, got number'),
    message: 'renamePage: args.title: must be string, got number',
  });
  await expect(pages.renamePage({ title: 'taken' })).rejects.toMatchObject(
    failure('pages/taken', 'Another page has this title.'),
  );
  await expect(pages.countPages({ from: 7 })).rejects.toMatchObject(
    failure('edge/handler-fault', 'no page 7'),
  );
  await expect(newer.sortPages()).rejects.toMatchObject(
    failure('edge/unknown-method', 'The edge "pages" has no method "sortPages".'),
  );

  edge.dispose();
  edge.dispose();
  await expect(pages.closePages()).rejects.toMatchObject({
    code: 'edge/transport',
    detail: expect.stringContaining('has no handler'),
  });
});

test('an untrusted sender is denied before anything runs, and is reported', async () => {
  const line = createLine({ isOwnPage: false });
  const { ran, report } = serveTo(line);

  await expect(createEdgeBridge(declaration, line.page).closePages()).rejects.toMatchObject({
    code: 'edge/denied',
    detail: 'Only for own pages.',
  });
  expect(ran).not.toHaveBeenCalled();
  expect(report).toHaveBeenCalledExactlyOnceWith({ method: 'closePages', trust: 'ownPages' });
});

test.each([
  ['threw', () => Promise.reject(new Error('broken'))],
  ['malformed', () => ({})],
  ['malformed', () => ({ value: 1, issues: [] })],
  ['malformed', () => ({ issues: [null] })],
  ['malformed', () => null],
])('a broken argument check (%s) refuses the call', async (reason, validate) => {
  const line = createLine();
  const schema = {
    '~standard': { version: 1, vendor: 'test', validate },
  } as unknown as StandardSchema<string>;
  const broken = { edge: 'broken', methods: { open: rpcMethod().args(schema) }, hasEvents: false } as const;
  const run = vi.fn();
  serveEdge(broken, {
    transport: line.host,
    trust: { all: { kind: 'anyone' } },
    handlers: { open: { trust: 'all', run } },
  });

  await expect(createEdgeBridge(broken, line.page).open('it')).rejects.toMatchObject({
    code: 'edge/invalid-arguments',
    detail: `open: argument check ${reason}`,
  });
  expect(run).not.toHaveBeenCalled();
});

test.each([['a text'], [{ value: 1 }], [{ ok: false, failure: 'no' }]])(
  'a reply outside the envelope is a failure: %j',
  async (reply) => {
    const page = { invoke: async () => reply, on: () => () => {} };
    await expect(createEdgeBridge(declaration, page).closePages()).rejects.toMatchObject({
      code: 'edge/envelope',
      detail: 'The edge replied outside its envelope.',
    });
  },
);

test('events reach their listeners until the subscription ends', () => {
  const line = createLine();
  const { edge } = serveTo(line);
  const renamed = vi.fn<(title: string) => void>();
  const stop = createEdgeBridge(declaration, line.page).subscribe({ renamed, closed: null });

  edge.emit('renamed', 'Plan');
  edge.emit('closed', 1);
  stop();
  edge.emit('renamed', 'Later');

  expect(renamed).toHaveBeenCalledExactlyOnceWith('Plan');
});

test('an edge without a handler, or with an unknown trust class, is not served', () => {
  const { host } = createLine();
  const serve = (handlers: object) => () =>
    serveEdge(declaration, { transport: host, trust, handlers: handlers as never });
  const run = () => {};

  expect(serve({})).toThrow(EdgeDeclarationError);
  expect(serve({})).toThrow('<missing handler>');
  expect(serve({ renamePage: { trust: 'guests', run } })).toThrow('guests');
});

test('measures record how each call ended, without changing its outcome', async () => {
  const line = createLine();
  serveTo(line);
  const record = vi.fn<EdgeMeasures['record']>();
  let now = 100;
  const pages = createEdgeBridge(declaration, line.page, { measures: { now: () => (now += 5), record } });

  await pages.closePages();
  await expect(pages.renamePage({ title: 'taken' })).rejects.toMatchObject({ code: 'pages/taken' });

  const detail = { kind: 'rpc', edge: 'pages' };
  expect(record.mock.calls).toEqual([
    [
      {
        startMs: 105,
        durationMs: 5,
        detail: { ...detail, method: 'closePages', ok: true, failureCode: null },
      },
    ],
    [
      {
        startMs: 115,
        durationMs: 5,
        detail: { ...detail, method: 'renamePage', ok: false, failureCode: 'pages/taken' },
      },
    ],
  ]);
});
