import { type ToolDescriptor, VOICE_CALL_NUDGE_MAIN_TOOL } from '../../../foundation/voice-call/callTools.ts';
import { UNDER_WAY_RECEIPT } from '../../../foundation/voice-call/handoffSeeds.ts';
import type { VoiceCallSessionPlan } from '../../../foundation/voice-call/sessionPlan.ts';
import { thisCall } from './callBlock.ts';
import type { CallFacts } from './callFacts.ts';
import { callFlow } from './callFlow.ts';
import { connectDirection, connectDirectionWithLandedWork, greetingIn } from './greeting.ts';
import { sendTaskDescription, toolLines } from './toolLines.ts';
import { type LoopWording, lookupToolsOf, standardWording, wordingOf } from './wording.ts';

const INTRODUCTION =
  'You are talking with somebody on a voice call. All you say is spoken aloud, and all you know of them is what they say, what they write and what your tools tell you.';

const RECEIPT_OWED =
  'Say in a few words that you are on it, and name what it is about. Promise no result and no time.';

function render(facts: CallFacts, words: LoopWording): string {
  const flow = callFlow(facts, lookupToolsOf(facts.tools), words).map((line) => `- ${line}`);
  return [
    INTRODUCTION,
    thisCall(facts),
    ['## You and your work', ...toolLines(facts.tools, facts.hasWrittenTurns, words)].join('\n'),
    ['## How the call goes', ...flow].join('\n'),
  ].join('\n\n');
}

/** What the speech model is told, and what it may call. */
function sessionPlan(given: CallFacts): VoiceCallSessionPlan {
  const { words = standardWording, hasOverheard = false } = given;
  const lookups = lookupToolsOf(given.tools);
  const tools = given.tools.map((tool) =>
    words.tool(
      tool.name === VOICE_CALL_NUDGE_MAIN_TOOL
        ? { ...tool, description: sendTaskDescription(lookups) }
        : tool,
    ),
  );
  const facts = { ...given, tools, hasOverheard };
  return {
    instructions: render(facts, words),
    tools,
    hasOverheard,
    greeting: {
      direction: connectDirection(facts),
      withLandedWork: connectDirectionWithLandedWork(facts),
    },
    receipt: { output: { receipt: UNDER_WAY_RECEIPT }, instructions: RECEIPT_OWED },
  };
}

/** Undefined for "auto", and for anything that isn't a language. */
function languageNameOf(setting: string | undefined): string | undefined {
  if (!setting || setting === 'auto') return undefined;
  try {
    return new Intl.DisplayNames('en', { type: 'language' }).of(setting);
  } catch {
    return undefined;
  }
}

/** The plan of a call whose model this app instructs itself. */
export function localVoiceCallSessionPlan(of: {
  agentName: string;
  description?: string | undefined;
  userName?: string | null | undefined;
  loop: 'box' | 'temporal';
  hasOverheard: boolean;
  hasSpeedSetting?: boolean | undefined;
  /** As in the Bot's voice settings. */
  language?: string | undefined;
  tools: readonly ToolDescriptor[];
}): VoiceCallSessionPlan {
  const { loop, language, ...facts } = of;
  const spokenLanguage = languageNameOf(language);
  const plan = sessionPlan({
    ...facts,
    context: null,
    hasWrittenTurns: true,
    spokenLanguage,
    words: wordingOf(loop),
  });
  const { direction, withLandedWork } = plan.greeting;
  return {
    ...plan,
    greeting: {
      direction: greetingIn(direction, spokenLanguage),
      withLandedWork: greetingIn(withLandedWork, spokenLanguage),
    },
  };
}
