import type { CallOptions } from '../../foundation/edge/portSession.ts';
import type { MethodArgs } from './methodArgs.ts';
import type { CoordinatorMethod, MethodWithoutArgs, PageMethod } from './methods.ts';
import type { RosterRow } from './pageEvents.ts';
import type { TailPage } from './tailPage.ts';

export interface PromptAcceptance {
  status: 'accepted' | 'pending' | 'rejected';
  /** The entry that shows the prompt in the transcript. */
  echoEntryId: string | null;
  acceptedAtMs: number;
  rejectionCode: string | null;
}

/** Whoever knows what a method answers adds it here. */
export interface MethodReplies {
  countAgents: number;
  listAgents: RosterRow[];
  /** With `isReadMarkFailed`, the chat still counts as unread. */
  openAgentTail: TailPage & { isReadMarkFailed?: true };
  getAgentTranscriptTail: TailPage;
  sendPrompt: { accepted?: boolean } | null;
  promptAcceptanceStatus:
    | { outcome: 'not-found' | 'unknown-durability' }
    | { outcome: 'found'; record: PromptAcceptance };
  createAgent: { agent: RosterRow };
  createAgentFromTemplate: { agent: RosterRow };
  deleteAgents: { transcript: unknown[]; refusedAgentIds?: string[]; failedAgentIds?: string[] };
  getMainAgent: { agentId: string | null };
  setGatewayPaused: { paused: boolean };
  noteNetworkReturn: { reconnecting: boolean };
}

type ReplyOf<Method extends CoordinatorMethod> = Method extends keyof MethodReplies
  ? MethodReplies[Method]
  : unknown;

/** One function for each method, as callers on the other side of a port see them. */
export type MethodsOf<Methods extends CoordinatorMethod> = {
  readonly [Method in Methods]: Method extends MethodWithoutArgs
    ? (options?: CallOptions) => Promise<ReplyOf<Method>>
    : (args: MethodArgs<Method>, options?: CallOptions) => Promise<ReplyOf<Method>>;
};

/** For the pages. */
export type CoordinatorMethods = MethodsOf<PageMethod>;
/** For the host. */
export type CoordinatorLegs = MethodsOf<CoordinatorMethod>;
