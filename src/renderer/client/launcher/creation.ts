export type CreationKind = 'single-recipient' | 'teammate' | 'team-bot' | 'plugin-auth' | 'group';

export interface BotLook {
  avatarShape: string;
  avatarColor: string;
}

export interface CreationRequest {
  kind: CreationKind;
  name: string;
  /** A first message follows. */
  expectsContent: boolean;
  /** Tells a second attempt from another creation. Defaults to the name. */
  retryKey?: string;
}

/** A Bot or group chat that is being made, or has just failed to be. */
export interface Creation extends Omit<CreationRequest, 'retryKey'> {
  clientNonce: string;
  startedAtMs: number;
  /** The chat that was open when it began. */
  originAgentId: string | null;
  /** There once it is staged. */
  look?: BotLook;
  /** How the creation ended. One that has timed out may still succeed. */
  outcome?: 'timed-out' | 'failed';
  failure?: unknown;
  /** The refusal's own words. */
  failureReason?: string | undefined;
}

export interface CreationHandle {
  /** The same for a second attempt, so that a lost answer makes no second Bot. */
  clientNonce: string;
  stage(staged: { name: string; look: BotLook }): void;
  setAgentId(agentId: string): void;
  noteSendingFirstMessage(): void;
  fail(failure: unknown, reason?: string): void;
  /** Ends a creation that has succeeded or was cancelled, so nothing of it shows any more. */
  finish(): void;
  /** The user has given it up. Its first message is theirs again, and must not be sent. */
  isWithdrawn(): boolean;
  /** The user has gone elsewhere, and stays there. */
  isAbandoned(): boolean;
  isCurrentAccount(): boolean;
}
