import { toJson } from '@bufbuild/protobuf';
import {
  Code,
  ConnectError,
  createContextKey,
  createContextValues,
  type Interceptor,
  type StreamRequest,
  type UnaryRequest,
} from '@connectrpc/connect';
import { connectNodeAdapter, type ConnectNodeAdapterOptions } from '@connectrpc/connect-node';
import { lazy } from '../../foundation/lazy.ts';
import type { CallHandler, NoteCall } from '../serving/desk.ts';
import { callNameOf, noteFor } from '../serving/desk.ts';
import { answerJson, bearerOf, type Response } from '../serving/loopback.ts';
import type { Sessions } from '../sign-in/sessions.ts';
import { type RefusalKind, Refused } from '../world/refused.ts';
import { type BackendMethods, callerKey } from './methods.ts';

const noteKey = createContextKey<NoteCall>(() => {});

/** Asked before anybody has signed in, or by a user's computer, which has a credential of its own. */
const openToAll = new Set([
  'BootstrapStatsig',
  'SubmitLogs',
  'WatchOrvoBotUserComputerRequests',
  'PollOrvoBotUserComputerRequests',
  'SubmitOrvoBotUserComputerResponses',
  'WithdrawOrvoBotUserComputerPresence',
]);

const refusalCodes: Record<RefusalKind, Code> = {
  invalid: Code.InvalidArgument,
  'not-found': Code.NotFound,
  conflict: Code.FailedPrecondition,
  forbidden: Code.PermissionDenied,
};

const wordRefusals: Interceptor = (next) => async (request) => {
  try {
    return await next(request);
  } catch (error) {
    throw error instanceof Refused ? new ConnectError(error.message, refusalCodes[error.kind]) : error;
  }
};

/** A routine has a session of its own, and a file is the Bot's. */
const needNoSession = new Set(['RunOrvoBotAgentAutomationNow', 'ResolveOrvoBotAttachmentReads']);

/** Without a session, a call means the Bot's default one: with a teammate's Bot, that is its owner's. */
const keepOutOfOwners: Interceptor = (next) => (request) => {
  const { input, name } = request.method;
  const takesSession = input.fields.some(({ localName }) => localName === 'sessionId');
  if (!request.stream && takesSession && !needNoSession.has(name)) {
    const { agentId = '', sessionId } = request.message as { agentId?: string; sessionId?: string };
    const bot = request.contextValues.get(callerKey)?.bots.find(agentId);
    if (bot?.owner?.sessionId && !sessionId)
      throw new Refused('forbidden', `That is ${bot.owner.displayName}’s conversation with ${bot.name}.`);
  }
  return next(request);
};

export function createBackendHandler(deps: {
  methods: readonly BackendMethods[];
  /** Plain paths beside the services. */
  paths: Readonly<Record<string, CallHandler>>;
  sessions: Sessions;
  /** Hears of each call that nothing here answers. */
  unserved: (call: string) => void;
}): CallHandler {
  const notes = new WeakMap<object, NoteCall>();
  const noteOf = (request: object) => notes.get(request) ?? noteKey.defaultValue;
  const admit: Interceptor = (next) => async (request) => {
    const bearer = bearerOf(request.header.get('authorization'));
    const account = bearer === '' ? undefined : await deps.sessions.accountOf(bearer);
    const noted = await noteRequest(request, noteFor(request.contextValues.get(noteKey), account));
    if (!account && (bearer !== '' || !openToAll.has(request.method.name)))
      throw new ConnectError('The access token is missing, expired or revoked.', Code.Unauthenticated);
    request.contextValues.set(callerKey, account);
    return next(noted);
  };
  const options: Omit<ConnectNodeAdapterOptions, 'routes'> = {
    interceptors: [admit, wordRefusals, keepOutOfOwners],
    contextValues: (request) => createContextValues().set(noteKey, noteOf(request)),
    // An app may be newer than this schema.
    jsonOptions: { ignoreUnknownFields: true },
    // Over loopback, compressing costs more than it saves.
    acceptCompression: [],
    fallback(request, response) {
      const call = callNameOf(request.url ?? '/');
      noteOf(request)({ isUnserved: true });
      deps.unserved(call);
      request.resume();
      // Clients read the code of a refused stream from its HTTP status, and only 404 means "unimplemented" there.
      const isStream = request.headers['content-type']?.startsWith('application/connect+');
      const message = `The local cloud doesn't serve ${call} yet.`;
      answerJson(response as Response, isStream ? 404 : 501, { code: 'unimplemented', message });
    },
  };
  /** Handlers of hundreds of methods take longer to make than the rest of a cloud, and a test calls only a few. */
  const handlers = new Map(
    deps.methods
      .flat()
      .map(({ method, answer }) => [
        `/${method.parent.typeName}/${method.name}`,
        lazy(() => connectNodeAdapter({ ...options, routes: (router) => void router.rpc(method, answer) })),
      ]),
  );
  const refuse = connectNodeAdapter({ ...options, routes() {} });

  return (request, response, note) => {
    const url = request.url ?? '/';
    const path = deps.paths[callNameOf(url)];
    if (path) return path(request, response, note);
    notes.set(request, note);
    const handler = handlers.get(url.replace(/\?.*/, ''));
    (handler?.() ?? refuse)(request, response);
  };
}

type AnyRequest = UnaryRequest | StreamRequest;

async function noteRequest(request: AnyRequest, note: NoteCall): Promise<AnyRequest> {
  const { input, methodKind } = request.method;
  if (!request.stream) {
    note({ body: toJson(input, request.message) });
    return request;
  }
  if (methodKind !== 'server_streaming') {
    note();
    return request;
  }
  const messages = await Array.fromAsync(request.message);
  note({ body: messages.map((message) => toJson(input, message))[0] });
  return { ...request, message: eachOf(messages) };
}

async function* eachOf<T>(items: readonly T[]): AsyncIterable<T> {
  yield* items;
}
