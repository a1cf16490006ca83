import type { Demand } from '../../foundation/edge/portSession.ts';
import { agentId } from '../../foundation/validate/namedValidators.ts';
import {
  type CheckedRecord,
  type RpcFields,
  type RpcValidator,
  rpcObject,
  rpcRecord,
  rpcUnknown,
} from '../../foundation/validate/rpcValidator.ts';
import type { ReplySchema } from './replySchema.ts';

/** How a method is served. A call that names a Bot is answered where that Bot lives, and any other by the box. */
export interface MethodService<Reply = unknown> {
  /** `box`: even for Bots on the backend. `backend`: whatever the Bot, and also without one. */
  readonly servedBy?: 'box' | 'backend';
  /** The box takes what the backend doesn't serve yet. Otherwise such a call fails. */
  readonly boxStandsIn?: true;
  /** Only the backend can do this. Where it doesn't, this is the answer, and the box isn't asked. */
  readonly withoutBackend?: { readonly answer: Reply } | { readonly refusal: string };
  /** Changes nothing, so the backend is told when the caller has given up. */
  readonly isRead?: true;
  /** How long to wait for the box, or for a read of the backend. */
  readonly timeoutMs?: number;
  /** Two calls come to the same as one, so the box gets the call again when the answer was lost. */
  readonly isSameTwice?: true;
  /**
   * For the answers on a card. They are carried out even if the window that asked has closed before the call was on its
   * way, and one after the other.
   */
  readonly outlivesCaller?: true;
  /** The reply has a new Bot as its `agent`. */
  readonly makesAgent?: true;
  /** Argument that names the Bot, where the validator doesn't show it. */
  readonly agentField?: string;
  /**
   * What the box calls the method, where the host has another name for it. The call only goes out while the box is
   * connected.
   */
  readonly nameInBox?: string;
  /** What the gateway's answer must look like. Without it, any answer passes as it is. */
  readonly reply?: ReplySchema;
  /** Also refuses a variant that the schema doesn't know. */
  readonly isReplyExact?: true;
}

/** `Args` is null for a method without arguments. `result` exists only as a type. */
export interface MethodDeclaration<Args = unknown, Reply = unknown> extends MethodService {
  readonly demand: Demand | undefined;
  readonly args: RpcValidator<Args> | null;
  readonly result?: () => Reply;
}

interface MethodBuilder<Reply> {
  readonly noArgs: MethodDeclaration<null, Reply>;
  /** Until the method's first caller declares its arguments, only the box checks them. */
  readonly anyRecord: MethodDeclaration<Record<string, unknown>, Reply>;
  args<Args>(validator: RpcValidator<Args>): MethodDeclaration<Args, Reply>;
  /** Members that no field names are dropped on the way. */
  args<const Fields extends RpcFields>(fields: Fields): MethodDeclaration<CheckedRecord<Fields>, Reply>;
}

const anyRecord = rpcRecord(rpcUnknown());

const isValidator = (declared: RpcFields | RpcValidator<unknown>): declared is RpcValidator<unknown> =>
  '~standard' in declared;

/** A validator without fields, such as that of a prompt, tells nothing; then the usual name is the best guess. */
const agentFieldOf = ({ fields }: RpcValidator<unknown>): string | undefined =>
  fields ? ['agentId', 'id'].find((name) => fields[name]?.expects === agentId.expects) : 'agentId';

const methodWith =
  (demand: Demand | undefined) =>
  <Reply = unknown>(service: MethodService<NoInfer<Reply>> = {}): MethodBuilder<Reply> => {
    const taking = (args: RpcValidator<unknown>) => ({
      agentField: agentFieldOf(args),
      ...service,
      demand,
      args,
    });
    return {
      noArgs: { ...service, demand, args: null },
      anyRecord: taking(anyRecord) as MethodBuilder<Reply>['anyRecord'],
      args: ((declared: RpcFields | RpcValidator<unknown>) =>
        taking(isValidator(declared) ? declared : rpcObject(declared))) as MethodBuilder<Reply>['args'],
    };
  };

/** For a setting. Its control is held, and the next change waits, until the answer has come or is given up. */
export const setting = { timeoutMs: 25_000, isSameTwice: true } as const;

/** A person waits for the call. Only such a call wakes a sleeping box, unless its caller marks it as background work. */
export const forPerson = methodWith('person');
/** Goes to the box when that is awake. No caller can make a person's call of it. */
export const inBackground = methodWith('background');
/** Answered by the coordinator or the backend, or asked by the host; the box isn't woken for it. */
export const withoutDemand = methodWith(undefined);
