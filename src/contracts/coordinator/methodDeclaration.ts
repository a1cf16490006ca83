import type { Demand } from '../../foundation/edge/portSession.ts';
import {
  type CheckedRecord,
  type RpcFields,
  type RpcValidator,
  rpcObject,
  rpcRecord,
  rpcUnknown,
} from '../../foundation/validate/rpcValidator.ts';
import type { ReplySchema } from './replySchema.ts';

interface ReplyCheck {
  /** What the gateway's answer must look like. Without it, any answer passes as it is. */
  readonly reply?: ReplySchema;
  /** Refuses also a variant that the schema doesn't know. */
  readonly isReplyExact?: true;
}

/** `Args` is null for a method without arguments. `result` exists only as a type. */
export interface MethodDeclaration<Args = unknown, Reply = unknown> extends ReplyCheck {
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

const methodWith =
  (demand: Demand | undefined) =>
  <Reply = unknown>(check: ReplyCheck = {}): MethodBuilder<Reply> => ({
    noArgs: { ...check, demand, args: null },
    anyRecord: { ...check, demand, args: anyRecord },
    args: ((declared: RpcFields | RpcValidator<unknown>) => ({
      ...check,
      demand,
      args: isValidator(declared) ? declared : rpcObject(declared),
    })) as MethodBuilder<Reply>['args'],
  });

/** A person waits for the call. Only such a call wakes a sleeping box, unless its caller marks it as background work. */
export const forPerson = methodWith('person');
/** Goes to the box when that is awake. No caller can make a person's call of it. */
export const inBackground = methodWith('background');
/** Answered by the coordinator or the backend, or asked by the host; the box isn't woken for it. */
export const withoutDemand = methodWith(undefined);
