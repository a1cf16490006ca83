import type { ToolDescriptor } from '../../../foundation/voice-call/callTools.ts';
import type { LoopWording } from './wording.ts';

/** What is known of a call before it begins. */
export interface CallFacts {
  agentName: string;
  userName?: string | null | undefined;
  description?: string | undefined;
  tools: readonly ToolDescriptor[];
  /** Null where nobody knows what the Bot is doing. */
  context: { isWorking: boolean } | null;
  hasOverheard?: boolean;
  /** What the user writes in the chat meanwhile is passed into the call. */
  hasWrittenTurns: boolean;
  hasSpeedSetting?: boolean | undefined;
  /** Where the call was started. */
  surface?: string | undefined;
  /** Its name, such as "German". */
  spokenLanguage?: string | undefined;
  words?: LoopWording;
}
