import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import {
  type ExecClientControlMessage,
  ExecClientControlMessageSchema,
  type ExecClientMessage,
  ExecClientMessageSchema,
  type ExecServerMessage,
  type HookAdditionalContext,
} from '../../proto/duzaziru/v1/exec_protocol_pb.js';
import type { RequestContext } from './context.ts';

type Request = ExecServerMessage['message'];
type ArgumentKind = NonNullable<Request['case']>;
type ArgumentsOf<Kind extends ArgumentKind> = {
  [Each in Request as Each['case'] & string]: Each['value'];
}[Kind];
export type Answer = NonNullable<MessageInitShape<typeof ExecClientMessageSchema>['message']>;

export interface ExecuteOptions {
  execId: string;
  hookContextCollector: HookAdditionalContext[];
  deliverAgentStoreConflictNotices: boolean;
}

export interface Executor<Args, Result> {
  execute(
    context: RequestContext,
    args: Args,
    options: ExecuteOptions,
  ): Promise<Result> | AsyncIterable<Result>;
}

/** Serves the messages of one kind: one answer for an executor's promise, one for each item of its stream. */
class ExecStreamHandler<Args, Result> {
  readonly #executor;
  readonly #deserializeArgs;
  readonly #serializeResult;

  constructor(
    executor: Executor<Args, Result>,
    deserializeArgs: (message: ExecServerMessage) => { id: number; args: Args } | undefined,
    serializeResult: (id: number, result: Result) => ExecClientMessage,
  ) {
    this.#executor = executor;
    this.#deserializeArgs = deserializeArgs;
    this.#serializeResult = serializeResult;
  }

  /** Undefined for a message of another kind. */
  handle(context: RequestContext, message: ExecServerMessage): AsyncIterable<ExecClientMessage> | undefined {
    const request = this.#deserializeArgs(message);
    return request && this.#answers(context, message, request);
  }

  async *#answers(
    context: RequestContext,
    message: ExecServerMessage,
    { id, args }: { id: number; args: Args },
  ) {
    const startedAt = performance.now();
    const hookContextCollector: HookAdditionalContext[] = [];
    const results = this.#executor.execute(context, args, {
      execId: message.execId,
      hookContextCollector,
      deliverAgentStoreConflictNotices: message.acceptHookAdditionalContexts,
    });
    for await (const result of results instanceof Promise ? [await results] : results) {
      const answer = this.#serializeResult(id, result);
      answer.localExecutionTimeMs = Math.round(performance.now() - startedAt);
      if (hookContextCollector.length > 0) answer.hookAdditionalContexts = hookContextCollector.splice(0);
      yield answer;
    }
  }
}

export class ExecResourceRegistry {
  readonly handlers: Pick<ExecStreamHandler<never, never>, 'handle'>[] = [];

  register<Kind extends ArgumentKind>(kind: Kind, executor: Executor<ArgumentsOf<Kind>, Answer>): void {
    const isOfKind = (request: Request): request is Request & { value: ArgumentsOf<Kind> } =>
      request.case === kind;
    this.handlers.push(
      new ExecStreamHandler<ArgumentsOf<Kind>, Answer>(
        executor,
        ({ id, message }) => (isOfKind(message) ? { id, args: message.value } : undefined),
        (id, message) => create(ExecClientMessageSchema, { id, message }),
      ),
    );
  }
}

export class ExecManager {
  readonly #registry: ExecResourceRegistry;
  #lastId = 0;

  private constructor(registry: ExecResourceRegistry) {
    this.#registry = registry;
  }

  static fromResources(registry: ExecResourceRegistry): ExecManager {
    return new ExecManager(registry);
  }

  /** Never fails, and always ends with one control message: without it the requester would wait for ever. */
  async *handle(
    context: RequestContext,
    message: ExecServerMessage,
  ): AsyncIterable<ExecClientMessage | ExecClientControlMessage> {
    const { id } = message;
    try {
      yield* this.#route(context, message);
    } catch (error) {
      yield create(ExecClientControlMessageSchema, {
        message: { case: 'throw', value: { id, error: errorMessage(error) } },
      });
      return;
    }
    yield create(ExecClientControlMessageSchema, { message: { case: 'streamClose', value: { id } } });
  }

  /** For callers in this process. Failures are thrown. */
  async *createExecInstance(
    context: RequestContext,
    build: (id: number) => ExecServerMessage,
  ): AsyncIterable<ExecClientMessage> {
    yield* this.#route(context, build(++this.#lastId));
  }

  #route(context: RequestContext, message: ExecServerMessage): AsyncIterable<ExecClientMessage> {
    for (const handler of this.#registry.handlers) {
      const answers = handler.handle(context, message);
      if (answers) return answers;
    }
    throw new Error(`This computer doesn't serve this kind of request: ${message.message.case ?? 'unknown'}`);
  }
}
