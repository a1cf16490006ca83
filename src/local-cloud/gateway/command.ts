import {
  type CoordinatorMethod,
  declarationOf,
  type MethodArgs,
  type MethodReply,
} from '../../contracts/coordinator/methodTable.ts';
import type { Conversation } from '../conversations/conversations.ts';
import { textOf } from '../serving/loopback.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import type { RunId } from './events.ts';

export interface CommandCall {
  account: CloudAccount;
  conversation: Conversation;
  args: Record<string, unknown>;
  run: RunId;
  /** Calls `run` once the answer has been sent. */
  afterReply(run: () => void): void;
}

export type GatewayCommand = (call: CommandCall) => unknown;
export type GatewayCommands = Record<string, GatewayCommand>;

type CheckedCommands = {
  [Method in CoordinatorMethod]?: (
    args: MethodArgs<Method>,
    call: CommandCall,
  ) => MethodReply<Method> | Promise<MethodReply<Method>>;
};

/** Commands that take and answer just what the coordinator's contract declares for them. */
export function checkedCommands(commands: CheckedCommands): GatewayCommands {
  const checked = Object.entries(commands).map(([method, answer]): [string, GatewayCommand] => [
    declarationOf(method)?.nameInBox ?? method,
    (call) => answer(checkedArgs(method, call.args) as never, call),
  ]);
  return Object.fromEntries(checked);
}

function checkedArgs(method: string, args: unknown): unknown {
  const result = declarationOf(method)?.args?.check(args, ['args']);
  if (!result) return null;
  if (!result.ok)
    throw new Refused('invalid', `${method}: ${result.path.join('.')} must be ${result.expected}.`);
  return result.value;
}

/** Some commands name the Bot in `id`, others in `agentId`. */
export const chatOf = ({ args }: Pick<CommandCall, 'args'>) => ({
  agentId: textOf(args.id) || textOf(args.agentId),
  sessionId: textOf(args.sessionId),
});
