import type { CoordinatorLegs } from '../../contracts/coordinator/methodTable.ts';
import type { Clock } from '../../foundation/clock.ts';
import {
  callTools,
  type ToolDescriptor,
  VOICE_CALL_TRANSFER_TOOL,
} from '../../foundation/voice-call/callTools.ts';
import type { VoiceCallCredential } from '../../foundation/voice-call/sessionPlan.ts';
import { type FencingSettings, fenceAccount } from '../accounts/accountFence.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import { createNudgeMainTool } from './call-tools/nudgeMain.ts';
import { createSearchConversationsTool } from './call-tools/searchConversations.ts';
import type { CallLines } from './callLines.ts';
import type { HarnessRelay } from './harnessRelay.ts';
import { currentTimeContextOf } from './instructions/callBlock.ts';
import { localVoiceCallSessionPlan } from './instructions/sessionPlan.ts';
import { tryMintVoiceCallCredential } from './mintCredential.ts';

export interface CallHandlersDeps {
  settings: FencingSettings;
  lines: CallLines;
  mint(accountSlot: string): Promise<VoiceCallCredential>;
  relay(accountSlot: string): HarnessRelay;
  legs: Pick<CoordinatorLegs, 'nudgeVoiceCall' | 'searchConversation'>;
  readTimeZone(): string | null;
  clock: Clock;
}

/** The tool for transferring a caller names the Bots that can take the call. Without any, it is left out. */
const withTransferTargets = (tools: readonly ToolDescriptor[], bots: readonly string[]): ToolDescriptor[] =>
  tools.flatMap((tool) => {
    if (tool.name !== VOICE_CALL_TRANSFER_TOOL) return tool;
    return bots.length === 0
      ? []
      : { ...tool, description: `${tool.description} There are: ${bots.join(', ')}.` };
  });

/** What a page needs for a voice call and can't do itself. */
export function callHandlers(deps: CallHandlersDeps) {
  const { lines, relay, legs } = deps;
  const ownTools = [
    createSearchConversationsTool(legs.searchConversation),
    createNudgeMainTool(legs.nudgeVoiceCall),
  ];
  return {
    async mintVoiceCallCredential({ accountSlot }, { sender }) {
      const account = fenceAccount(deps.settings);
      const outcome = await tryMintVoiceCallCredential(async () => {
        const credential = await deps.mint(accountSlot);
        account.requireHere();
        return credential;
      });
      if (outcome.ok) lines.open(sender, outcome.credential.websocketUrl);
      return outcome;
    },
    async noteVoiceCall(call, { sender }) {
      lines.note(sender, call);
    },
    async voiceCallHarnessSession({ accountSlot, dial, args, bots }) {
      if (dial.kind === 'backend') {
        const plan = await relay(accountSlot).session(args);
        return { ...plan, tools: withTransferTargets(plan.tools, bots) };
      }
      const { spokenLanguage: language, ...facts } = args;
      const tools = withTransferTargets(callTools, bots);
      const plan = localVoiceCallSessionPlan({ ...dial, ...facts, language, tools });
      const now = currentTimeContextOf(deps.clock.now(), deps.readTimeZone() ?? 'UTC');
      return { ...plan, instructions: `${plan.instructions}\n\n${now}` };
    },
    async voiceCallHarnessTool({ accountSlot, dial, invocation }) {
      if (dial.kind === 'backend') return relay(accountSlot).tool(invocation);
      const { name, input, agentId, callId } = invocation;
      const tool = ownTools.find((one) => one.name === name);
      if (!tool) return { kind: 'unknown_tool', output: { error: `There is no tool ${name}.` } };
      return tool.serve(input, { agentId, callId });
    },
  } satisfies Partial<MainEdgeHandlers>;
}
