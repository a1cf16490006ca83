import type { Conversation } from '../conversations/conversations.ts';
import { textOf } from '../serving/loopback.ts';
import type { RunId } from './events.ts';

export interface CommandCall {
  conversation: Conversation;
  args: Record<string, unknown>;
  run: RunId;
  /** Runs once the answer has left. */
  afterReply(run: () => void): void;
}

export type GatewayCommand = (call: CommandCall) => unknown;
export type GatewayCommands = Record<string, GatewayCommand>;

/** Commands name the Bot either way. */
export const threadOf = ({ args }: CommandCall) => ({
  agentId: textOf(args.id) || textOf(args.agentId),
  sessionId: textOf(args.sessionId),
});

export class GatewayRefused extends Error {
  readonly failureCode: string | undefined;
  constructor(message: string, failureCode?: string) {
    super(message);
    this.failureCode = failureCode;
  }
}
