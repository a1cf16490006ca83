import type { ToolDescriptor } from './callTools.ts';

/** What the speech model is told before a call. */
export interface VoiceCallSessionPlan {
  instructions: string;
  tools: ToolDescriptor[];
  /** The call takes news of the Bot's work while it goes on. */
  hasOverheard: boolean;
  /** `withLandedWork`: in place of `direction` when the opening brings results. */
  greeting: { direction: string; withLandedWork: string };
  /** Answers the model when it has handed on a task. `instructions`: for saying so, if it hasn't spoken yet. */
  receipt: { output: { receipt: string }; instructions: string };
}

/** `output` is for the model, whatever the kind. */
export interface VoiceCallToolOutcome {
  kind: 'served' | 'unknown_tool' | 'invalid_input' | 'unspecified';
  output?: unknown;
}

/** Opens one line to the speech service, for a short while. */
export interface VoiceCallCredential {
  clientSecret: string;
  expiresAtUnixSeconds: number;
  model: string;
  websocketUrl: string;
}

export type VoiceCallUsageRefusal = { limit: 'weekly'; nextResetMs: number } | { limit: 'other' };

/** Why the backend gives no credential, where it says so. */
export type VoiceCallMintFault = 'not_configured' | 'rejected';

export type VoiceCallMintOutcome =
  | { ok: true; credential: VoiceCallCredential }
  | { ok: false; offline: true; detail: string }
  | {
      ok: false;
      offline?: never;
      fault: VoiceCallMintFault | null;
      usageRefusal: VoiceCallUsageRefusal | null;
      detail: string;
    };
