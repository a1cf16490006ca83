import { errorMessage } from '../errors/errorText.ts';
import { ownMember } from '../validate/records.ts';
import {
  type ArgsOf,
  type EdgeDeclaration,
  type EdgeMethods,
  type EdgeReplyEnvelope,
  edgeChannels,
  type HostTransport,
  type ResultOf,
} from './declaration.ts';
import { validateEdgeArgs } from './edgeArgs.ts';
import { EdgeCallFailure, edgeCodes } from './edgeCallFailure.ts';

/** Decides, for a class of methods, which senders may call them. */
export type TrustPolicy<Facts> =
  { kind: 'require'; test: (facts: Facts) => boolean; denial: string } | { kind: 'anyone' };

export interface EdgeCallContext {
  fail(code: string, detail: string): EdgeCallFailure;
}

export interface EdgeHandler<Args, Result, Facts, Trust extends string = string> {
  readonly trust: Trust;
  /** A property, so that arguments of another shape than the declared one don't compile. */
  readonly run: (args: Args, facts: Facts, context: EdgeCallContext) => Result | Promise<Result>;
}

export type EdgeHandlers<Methods, Facts, Trust extends string = string> = {
  readonly [Name in keyof Methods]: EdgeHandler<ArgsOf<Methods[Name]>, ResultOf<Methods[Name]>, Facts, Trust>;
};

export interface EdgeServing<Methods, Facts, Trust extends string> {
  transport: HostTransport<Facts>;
  trust: Readonly<Record<Trust, TrustPolicy<Facts>>>;
  handlers: EdgeHandlers<Methods, Facts, NoInfer<Trust>>;
  /** Hears of each denied call. */
  report?(denied: { method: string; trust: string }): void;
}

export interface ServedEdge<Events> {
  emit<Name extends keyof Events & string>(event: Name, payload: Events[Name]): void;
  /** Calls that are running still get their answer. */
  dispose(): void;
}

/** The program was put together without a part of an edge; it must not start. */
export class EdgeDeclarationError extends Error {
  override readonly name = 'EdgeDeclarationError';

  constructor(edge: string, method: string, trust: string) {
    super(`edge "${edge}" can't serve "${method}": no trust class ${trust}`);
  }
}

type AnyHandler<Facts> = EdgeHandler<unknown, unknown, Facts>;

export function serveEdge<
  Methods extends EdgeMethods,
  Events extends object | null,
  Facts,
  Trust extends string,
>(
  { edge, methods }: EdgeDeclaration<Methods, Events>,
  { transport, trust, handlers, report }: EdgeServing<Methods, Facts, Trust>,
): ServedEdge<Events> {
  const channels = edgeChannels(edge);
  const served: string[] = [];
  const serve: typeof transport.handle = (channel, run) => {
    transport.handle(channel, run);
    served.push(channel);
  };

  for (const [method, { schema }] of Object.entries(methods)) {
    const handler = ownMember(handlers as Record<string, AnyHandler<Facts>>, method);
    if (!handler) throw new EdgeDeclarationError(edge, method, '<missing handler>');
    const policy = ownMember<TrustPolicy<Facts>>(trust, handler.trust);
    if (!policy) throw new EdgeDeclarationError(edge, method, handler.trust);

    serve(channels.call(method), async (facts, payload) => {
      if (policy.kind === 'require' && !policy.test(facts)) {
        report?.({ method, trust: handler.trust });
        return refusal(edgeCodes.denied, policy.denial);
      }
      if (!schema) return answer(handler, payload, facts);
      const checked = await validateEdgeArgs(method, (args) => schema['~standard'].validate(args), payload);
      return checked.ok ? answer(handler, checked.value, facts) : checked;
    });
  }

  serve(channels.describe, async (_facts, method) =>
    typeof method === 'string' && Object.hasOwn(methods, method)
      ? { ok: true, value: null }
      : refusal(edgeCodes.unknownMethod, `The edge "${edge}" has no method "${String(method)}".`),
  );

  return {
    emit: (event, payload) => transport.broadcast(channels.event(event), payload),
    dispose: () => {
      for (const channel of served.splice(0)) transport.removeHandler(channel);
    },
  };
}

const context: EdgeCallContext = { fail: (code, detail) => new EdgeCallFailure({ code, detail }) };

async function answer<Facts>(
  handler: AnyHandler<Facts>,
  args: unknown,
  facts: Facts,
): Promise<EdgeReplyEnvelope> {
  try {
    return { ok: true, value: await handler.run(args, facts, context) };
  } catch (error) {
    if (error instanceof EdgeCallFailure) return refusal(error.code, error.detail);
    return refusal(edgeCodes.handlerFault, errorMessage(error));
  }
}

const refusal = (code: string, detail: string): EdgeReplyEnvelope => ({
  ok: false,
  failure: { code, detail },
});
