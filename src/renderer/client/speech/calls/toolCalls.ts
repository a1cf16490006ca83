import { errorClassOf } from '../../../../foundation/errors/errorText.ts';
import { ClientError } from '../../../../foundation/resources/clientFailure.ts';
import { parseJsonOrUndefined } from '../../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import {
  TASK_NOT_STARTED,
  VOICE_CALL_HANGUP_TOOL,
  VOICE_CALL_NUDGE_MAIN_TOOL,
  VOICE_CALL_TRANSFER_TOOL,
} from '../../../../foundation/voice-call/callTools.ts';
import {
  type TaskRelay,
  taskRelay,
  VoiceCallRequest,
} from '../../../../foundation/voice-call/taskRequest.ts';
import type { ToolLine } from './callHarness.ts';
import type { CallFault } from './callFailure.ts';
import { courseOf, lineOf, type VoiceCall } from './callState.ts';
import type { ToolCall } from './line/voiceLine.ts';
import { noteTask, noteTaskAnswered, queueNudge } from './news.ts';
import { announcementOf, resolveTransfer, transferRefusal, type TransferTarget } from './transfer.ts';
import { timesCallerSpoke } from './turns.ts';

/** What the tools need of the store. */
export interface ToolDeps {
  now(): number;
  /** Updates the call's views and record. */
  publish(call: VoiceCall): void;
  isUnderway(call: VoiceCall): boolean;
  /** Soon sends the news that is waiting. */
  flushSeeds(call: VoiceCall): void;
  transferTargets(call: VoiceCall): readonly TransferTarget[];
  putThrough(call: VoiceCall, to: { target: TransferTarget; summary: string }): Promise<void>;
  hangUp(call: VoiceCall): Promise<void>;
}

interface FaultFound {
  fault: CallFault;
  errorClass: string;
  failureCode?: string;
}

const SERVE_FAILURE = {
  error: 'That didn’t work just now. Tell them so in a few words, and offer to try again.',
};

const faultOf = (fault: CallFault, error: unknown): FaultFound => ({
  fault,
  errorClass: errorClassOf(error),
  ...(error instanceof ClientError && { failureCode: error.failure.code }),
});

const toolLineOf = (call: VoiceCall): ToolLine => ({
  theyJustTalked: call.turns.at(-1)?.speaker === 'user',
  newsOwed: call.owesNews,
  receiptOwed: call.owesReceipt,
  alreadySpokeThisTurn: call.spokeThisResponse,
});

async function relayTask(call: VoiceCall, request: string): Promise<TaskRelay> {
  try {
    const { output } = await call.harness.callTool(VOICE_CALL_NUDGE_MAIN_TOOL, { request }, toolLineOf(call));
    const read = taskRelay.check(output, []);
    if (read.ok) return read.value;
    return { relay: 'unreachable', spoken: TASK_NOT_STARTED, errorClass: 'MalformedReply' };
  } catch (error) {
    const { errorClass, failureCode } = faultOf('relay', error);
    return {
      relay: 'unreachable',
      spoken: TASK_NOT_STARTED,
      errorClass,
      ...(failureCode && { failureCode }),
    };
  }
}

/** Hands the Bot a task. The model says at once that the Bot is on it, and the news comes later. */
async function sendTask(call: VoiceCall, tool: ToolCall, deps: ToolDeps): Promise<FaultFound | null> {
  const task = VoiceCallRequest.fromToolArguments(tool.argumentsJson);
  if (task.status === 'rejected') {
    call.outbox.sendToolResult(
      tool.callId,
      { error: task.error },
      { kind: 'spoken', deliversNudgeId: null, instructions: null },
    );
    return null;
  }
  const { request } = task;
  const id = crypto.randomUUID();
  const hasSpoken = call.spokeThisResponse;
  noteTask(call, { id, request, atMs: deps.now() });
  deps.publish(call);
  const receipt = courseOf(call.state)?.plan.receipt;
  call.outbox.sendToolResult(
    tool.callId,
    receipt?.output ?? {},
    hasSpoken
      ? { kind: 'silent' }
      : { kind: 'spoken', deliversNudgeId: id, instructions: receipt?.instructions ?? null },
  );
  const relayed = await relayTask(call, request);
  call.telemetry.delivery('task', relayed.relay === 'accepted' ? 'delivered' : relayed.relay);
  if (relayed.relay !== 'accepted' && deps.isUnderway(call)) {
    noteTaskAnswered(call, id, relayed.spoken, deps.now());
    queueNudge(call, { id, request, kind: 'outcome', text: relayed.spoken });
    deps.flushSeeds(call);
  }
  if (relayed.relay !== 'unreachable') return null;
  const { errorClass, failureCode } = relayed;
  return { fault: 'relay', errorClass, ...(failureCode !== undefined && { failureCode }) };
}

async function transfer(call: VoiceCall, tool: ToolCall, deps: ToolDeps): Promise<null> {
  const targets = deps.transferTargets(call);
  const callerTurns = call.turns.flatMap((turn, at) => (turn.speaker === 'user' ? { ...turn, at } : []));
  const offeredIds = new Set(
    [...call.offeredTransfers].flatMap(([id, offeredAt]) =>
      callerTurns.some(({ at }) => at >= offeredAt) ? id : [],
    ),
  );
  const callerTexts = [...callerTurns.map(({ text }) => text), ...call.written.texts];
  const found = resolveTransfer(tool.argumentsJson, { targets, callerTexts, offeredIds });
  if (found.kind !== 'put-through') {
    if (found.kind === 'unasked') call.offeredTransfers.set(found.target.agentId, call.turns.length);
    call.outbox.sendToolResult(tool.callId, transferRefusal(found, targets), {
      kind: 'spoken',
      deliversNudgeId: null,
      instructions: null,
    });
    return null;
  }
  const { output, instructions } = announcementOf(found.target);
  call.outbox.sendToolResult(
    tool.callId,
    output,
    call.spokeThisResponse ? { kind: 'silent' } : { kind: 'spoken', deliversNudgeId: null, instructions },
  );
  await lineOf(call)?.whenSpokenAudioEnds();
  if (deps.isUnderway(call)) await deps.putThrough(call, found);
  return null;
}

/** Hangs up once the Bot has said goodbye, unless the caller has gone on talking. */
async function endTheCall(call: VoiceCall, tool: ToolCall, deps: ToolDeps): Promise<null> {
  const spokenBefore = timesCallerSpoke(call);
  await lineOf(call)?.whenSpokenAudioEnds();
  if (!deps.isUnderway(call)) return null;
  if (timesCallerSpoke(call) > spokenBefore)
    call.outbox.sendToolResult(
      tool.callId,
      { status: 'They went on talking, so the call goes on.' },
      { kind: 'silent' },
    );
  else await deps.hangUp(call);
  return null;
}

async function askHarness(call: VoiceCall, tool: ToolCall, deps: ToolDeps): Promise<null> {
  const input = parseJsonOrUndefined(tool.argumentsJson);
  const { kind, output } = await call.harness.callTool(tool.name, input, toolLineOf(call));
  // The fields beside `messages` are for the app, and the model would read them out.
  const messages = kind === 'served' && isUnknownRecord(output) ? output.messages : undefined;
  if (deps.isUnderway(call))
    call.outbox.sendToolResult(tool.callId, messages ?? output ?? {}, {
      kind: 'spoken',
      deliversNudgeId: null,
      instructions: null,
    });
  return null;
}

const ownTools: Readonly<Record<string, typeof sendTask>> = {
  [VOICE_CALL_NUDGE_MAIN_TOOL]: sendTask,
  [VOICE_CALL_HANGUP_TOOL]: endTheCall,
  [VOICE_CALL_TRANSFER_TOOL]: transfer,
};

/** Does what the model asks for, and answers it in every case: without an answer it would wait for ever. */
export async function handleVoiceCallToolCall(
  call: VoiceCall,
  tool: ToolCall,
  deps: ToolDeps,
): Promise<void> {
  call.toolCalls = [...call.toolCalls, { callId: tool.callId, name: tool.name, atMs: deps.now() }];
  const serve = Object.hasOwn(ownTools, tool.name) ? ownTools[tool.name]! : askHarness;
  let found: FaultFound | null;
  try {
    found = await serve(call, tool, deps);
  } catch (error) {
    found = faultOf('tool_serve', error);
  }
  if (!deps.isUnderway(call)) return;
  if (call.fault !== (found?.fault ?? null)) {
    call.fault = found?.fault ?? null;
    deps.publish(call);
  }
  if (!found) return;
  const { fault, ...error } = found;
  call.telemetry.fault({ fault, tool: tool.name, conversationId: call.conversationId, error });
  if (fault === 'tool_serve')
    call.outbox.sendToolResult(tool.callId, SERVE_FAILURE, {
      kind: 'spoken',
      deliversNudgeId: null,
      instructions: null,
    });
}
