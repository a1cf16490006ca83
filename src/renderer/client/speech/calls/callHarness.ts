import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import type {
  VoiceCallSessionPlan,
  VoiceCallToolOutcome,
} from '../../../../foundation/voice-call/sessionPlan.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import type { CallTarget } from './callees.ts';

export type VoiceDial = ArgsOf<'voiceCallHarnessTool'>['dial'];
export type ToolLine = ArgsOf<'voiceCallHarnessTool'>['invocation']['line'];

/** Whoever instructs the model of a call, and serves its tools. */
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

/** In development the app instructs the model itself, as far as the Bot is the user's own. */
export function chooseVoiceHarness(of: {
  target: Pick<CallTarget, 'thread' | 'isServerBot'>;
  isDev: boolean;
  hasOverheard: boolean;
}): VoiceDial {
  const { target, isDev, hasOverheard } = of;
  if (target.thread.kind === 'teammate' || !isDev) return { kind: 'backend' };
  return { kind: 'package', loop: target.isServerBot ? 'temporal' : 'box', hasOverheard };
}

export function createCallHarness(of: {
  desktop: HarnessDesktop;
  dial: VoiceDial;
  target: CallTarget;
  callId: string;
}): CallHarness {
  const { desktop, dial, target, callId } = of;
  const { agentId, agentName, agentDescription, voice } = target;
  return {
    plan: ({ bots, ...facts }) =>
      desktop.voiceCallHarnessSession({
        dial,
        args: {
          agentId,
          agentName,
          description: agentDescription,
          spokenLanguage: voice.voiceLanguage,
          ...facts,
        },
        bots: [...bots],
      }),
    callTool: (name, input, line) =>
      desktop.voiceCallHarnessTool({ dial, invocation: { agentId, callId, name, input, line } }),
  };
}
