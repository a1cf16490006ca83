import type { SpanContext } from '../../proto/duzaziru/v1/exec_protocol_pb.js';

/** Resolves to the reason why the request may not start now, or to undefined when it may. */
export type AskConsent = () => Promise<string | undefined>;

export interface Span extends Disposable {
  setAttribute(name: string, value: string): void;
  /** Lets another process add to the same trace. */
  readonly spanContext?: SpanContext;
}

/** Takes the runtime's measurements, which never hold a command or its output. */
export interface Instruments {
  openSpan(name: string): Span;
  count(metric: string, labels: Record<string, string>): void;
  observe(metric: string, value: number, labels: Record<string, string>): void;
}

/** Travels with every exec. Children inherit everything, and are cancelled with their parent. */
export interface RequestContext {
  readonly name: string;
  readonly signal: AbortSignal;
  /** Asks for consent right before a command starts. A context that was given nothing to ask refuses. */
  readonly askConsent: AskConsent;
  /** Whose request it is. Shell state is carried between the commands of one owner, never to another's. */
  readonly owner: string;
  readonly instruments: Instruments;
  withName(name: string): RequestContext;
  withCancel(): [context: RequestContext, cancel: () => void];
  withConsent(owner: string, askConsent: AskConsent): RequestContext;
}

type ContextFields = Omit<RequestContext, 'withName' | 'withCancel' | 'withConsent'>;

const NO_INSTRUMENTS: Instruments = {
  openSpan: () => ({ setAttribute() {}, [Symbol.dispose]() {} }),
  count() {},
  observe() {},
};

export const createRequestContext = (name: string, instruments = NO_INSTRUMENTS): RequestContext =>
  contextOf({
    name,
    signal: new AbortController().signal,
    askConsent: async () => 'Nobody was asked to allow this command.',
    owner: '',
    instruments,
  });

function contextOf(fields: ContextFields): RequestContext {
  return {
    ...fields,
    withName: (name) => contextOf({ ...fields, name }),
    withConsent: (owner, askConsent) => contextOf({ ...fields, owner, askConsent }),
    withCancel() {
      const own = new AbortController();
      return [
        contextOf({ ...fields, signal: AbortSignal.any([fields.signal, own.signal]) }),
        () => own.abort(),
      ];
    },
  };
}
