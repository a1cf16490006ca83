import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import { DEFAULT_VOICE_LANGUAGE } from '../../../../foundation/model/bots/voiceSettings.ts';
import type {
  VoiceCallSessionPlan,
  VoiceCallToolOutcome,
} from '../../../../foundation/voice-call/sessionPlan.ts';
import type { PageEnvironment } from '../../transport/bootFacts.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import type { CallTarget } from './callees.ts';

export type VoiceDial = ArgsOf<'voiceCallHarnessTool'>['dial'];
export type ToolLine = ArgsOf<'voiceCallHarnessTool'>['invocation']['line'];

/** Instructs the model of a call, and serves its tools. */
export interface CallHarness {
  plan(of: {
    userName: string | null;
    hasSpeedSetting: boolean;
    bots: readonly string[];
  }): Promise<VoiceCallSessionPlan>;
  callTool(name: string, input: unknown, line: ToolLine): Promise<VoiceCallToolOutcome>;
}

export type HarnessDesktop = Pick<
  DesktopClient,
  'voiceCallHarnessSession' | 'voiceCallHarnessTool' | 'initialEnvironment'
>;

/** A developer may have the app itself instruct the model, if the Bot is their own. */
export function chooseVoiceHarness(of: {
  target: Pick<CallTarget, 'thread' | 'isServerBot'>;
  environment: Pick<PageEnvironment, 'isDev' | 'devVoiceHarness'>;
  hasOverheard: boolean;
}): VoiceDial {
  const { target, environment, hasOverheard } = of;
  const isOwnHarness = environment.isDev && environment.devVoiceHarness === 'package';
  if (target.thread.kind === 'teammate' || !isOwnHarness) return { kind: 'backend' };
  return { kind: 'package', loop: target.isServerBot ? 'temporal' : 'box', hasOverheard };
}

export function createCallHarness(of: {
  desktop: HarnessDesktop;
  dial: VoiceDial;
  target: CallTarget;
  callId: string;
  accountSlot: string;
}): CallHarness {
  const { desktop, dial, target, callId, accountSlot } = of;
  const { agentId, agentName, agentDescription, voice } = target;
  return {
    plan: ({ bots, ...facts }) =>
      desktop.voiceCallHarnessSession({
        accountSlot,
        dial,
        args: {
          agentId,
          agentName,
          description: agentDescription,
          ...(voice.voiceLanguage !== DEFAULT_VOICE_LANGUAGE && { spokenLanguage: voice.voiceLanguage }),
          ...facts,
        },
        bots: [...bots],
      }),
    callTool: (name, input, line) =>
      desktop.voiceCallHarnessTool({
        accountSlot,
        dial,
        invocation: { agentId, callId, name, input, line },
      }),
  };
}
