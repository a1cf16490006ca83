import { fromJsonString, toJson } from '@bufbuild/protobuf';
import { ValueSchema } from '@bufbuild/protobuf/wkt';
import type { ArgsOf } from '../../contracts/host/mainEdge.ts';
import { backendHeaders } from '../../contracts/host/backendWire.ts';
import { isJsonValue } from '../../foundation/validate/json.ts';
import type { VoiceCallSessionPlan, VoiceCallToolOutcome } from '../../foundation/voice-call/sessionPlan.ts';
import { VoiceCallHarnessToolOutcomeKind as Outcome } from '../../proto/duzaziru/v1/voice_calls_pb.js';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { botClient } from '../bot-services/clients/botClient.ts';
import { VoiceCallsService } from './mintCredential.ts';

export type SessionArgs = ArgsOf<'voiceCallHarnessSession'>['args'];
export type ToolInvocation = ArgsOf<'voiceCallHarnessTool'>['invocation'];

const HARNESS_TIMEOUT_MS = 15_000;

const OUTCOMES = new Map<number, VoiceCallToolOutcome['kind']>([
  [Outcome.SERVED, 'served'],
  [Outcome.UNKNOWN_TOOL, 'unknown_tool'],
  [Outcome.INVALID_INPUT, 'invalid_input'],
]);

/** Asks the backend what a call's model is told, and what its tools answer. */
export function createHarnessRelay(deps: { access: BackendAccess; readTimeZone(): string | null }) {
  const { service, callOptions } = botClient(VoiceCallsService, deps, HARNESS_TIMEOUT_MS);
  const options = () => {
    const timeZone = deps.readTimeZone()?.trim();
    return { ...callOptions, ...(timeZone && { headers: { [backendHeaders.timeZone]: timeZone } }) };
  };
  return {
    async session({ userName, ...args }: SessionArgs): Promise<VoiceCallSessionPlan> {
      const request = { ...args, userName: userName ?? undefined };
      const reply = await service().voiceCallHarnessSession(request, options());
      // Without them, the model finds words of its own.
      const { greeting, receipt } = reply;
      return {
        instructions: reply.instructions,
        tools: reply.tools.map(({ type, name, description, parameters = {} }) => ({
          type,
          name,
          description,
          parameters,
        })),
        hasOverheard: reply.hasOverheard,
        greeting: {
          direction: greeting?.direction ?? '',
          withLandedWork: greeting?.withLandedWork ?? '',
        },
        receipt: {
          output: { receipt: receipt?.output?.receipt ?? '' },
          instructions: receipt?.instructions ?? '',
        },
      };
    },
    async tool({ input, ...invocation }: ToolInvocation): Promise<VoiceCallToolOutcome> {
      const request = {
        ...invocation,
        ...(isJsonValue(input) && { input: fromJsonString(ValueSchema, JSON.stringify(input)) }),
      };
      const reply = await service().voiceCallHarnessTool(request, options());
      // An outcome that this version doesn't know may mean that the task is under way. As an error, it would be handed
      // over twice.
      const kind = OUTCOMES.get(reply.kind) ?? 'unspecified';
      return { kind, ...(reply.output && { output: toJson(ValueSchema, reply.output) }) };
    },
  };
}

export type HarnessRelay = ReturnType<typeof createHarnessRelay>;
