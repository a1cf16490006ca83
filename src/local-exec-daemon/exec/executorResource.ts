import { create } from '@bufbuild/protobuf';
import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { isOneOf } from '../../foundation/validate/records.ts';
import {
  type ExecClientMessage,
  type ExecServerMessage,
  ExecServerMessageSchema,
  type HookAdditionalContext,
} from '../../proto/duzaziru/v1/exec_protocol_pb.js';
import type { RequestContext } from './context.ts';
import type { ExecManager } from './execManager.ts';
import { log } from './log.ts';
import { HOOK_EVENT_NAMES } from './names.ts';

interface ResourceOptions {
  execId?: string;
  machineId?: string;
  hookContextCollector?: HookAdditionalContext[];
}

/** The caller's side of an executor: arguments go in, and the first result comes out. */
export class ExecutorResource<Args, Result> {
  readonly #execManager;
  readonly #serializeArgs;
  readonly #deserializeResult;

  constructor(
    execManager: Pick<ExecManager, 'createExecInstance'>,
    serializeArgs: (args: Args, id: number) => ExecServerMessage['message'],
    deserializeResult: (message: ExecClientMessage) => Result | undefined,
  ) {
    this.#execManager = execManager;
    this.#serializeArgs = serializeArgs;
    this.#deserializeResult = deserializeResult;
  }

  async execute(context: RequestContext, args: Args, options: ResourceOptions = {}): Promise<Result> {
    const { execId, machineId, hookContextCollector } = options;
    using span = context.instruments.openSpan('ExecutorResource.execute');
    if (execId !== undefined) span.setAttribute('exec.id', execId);
    const stream = this.#execManager.createExecInstance(context, (id) =>
      create(ExecServerMessageSchema, {
        id,
        message: this.#serializeArgs(args, id),
        execId,
        machineId,
        spanContext: span.spanContext,
        acceptHookAdditionalContexts: hookContextCollector !== undefined,
      }),
    );
    const messages = collectingHookContexts(context, stream, hookContextCollector);

    let next = await messages.next();
    if (next.done) throw new Error('No exec result');
    for (; !next.done; next = await messages.next()) {
      const result = this.#deserializeResult(next.value);
      if (result === undefined) continue;
      void drain(messages);
      return result;
    }
    throw new Error('No result value');
  }
}

async function* collectingHookContexts(
  context: RequestContext,
  messages: AsyncIterable<ExecClientMessage>,
  collector: HookAdditionalContext[] | undefined,
) {
  for await (const message of messages) {
    for (const added of collector ? message.hookAdditionalContexts : []) {
      collector?.push(added);
      const name = isOneOf(HOOK_EVENT_NAMES, added.hookEventName) ? added.hookEventName : 'other';
      context.instruments.count('exec.hook_additional_contexts', { hook_event_name: name });
    }
    yield message;
  }
}

async function drain(messages: AsyncIterator<unknown>): Promise<void> {
  try {
    while (!(await messages.next()).done);
  } catch (error) {
    log.info('Ignoring exec stream shutdown during detached drain', { error: errorLogTag(error) });
  }
}
