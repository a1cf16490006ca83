import { Code } from '@connectrpc/connect';
import type { Clock } from '../../../../foundation/clock.ts';
import type { SendPromptArgs } from '../../../../contracts/coordinator/sendPromptArgs.ts';
import { SERVER_REFUSED } from '../../../../contracts/coordinator/serverReadReply.ts';
import {
  OrvoBotClientSurface,
  OrvoBotSendPage,
  OrvoBotSendSource,
  OrvoBotUserMessageDelivery,
  OrvoBotUserMessageInitiator,
} from '../../../../proto/duzaziru/v1/chat_turns_pb.js';
import { isConnectError } from '../../../accounts/backend/connectErrors.ts';
import { ageMs, chatTurnsClient, wholeMs } from './chatTurns.ts';
import { refusedAction, ServerActionError } from './actionFailure.ts';
import { readSendStatus } from './sendStatus.ts';
import type { BackendAccess } from '../../../accounts/backend/backendAccess.ts';

const INITIATORS: Record<NonNullable<SendPromptArgs['initiator']>, OrvoBotUserMessageInitiator> = {
  user: OrvoBotUserMessageInitiator.USER,
  template_import: OrvoBotUserMessageInitiator.TEMPLATE_IMPORT,
  template_share: OrvoBotUserMessageInitiator.TEMPLATE_SHARE,
  card_action: OrvoBotUserMessageInitiator.CARD_ACTION,
  plugin_setup: OrvoBotUserMessageInitiator.PLUGIN_SETUP,
  teach_recording: OrvoBotUserMessageInitiator.TEACH_RECORDING,
};
const SOURCES: Record<NonNullable<SendPromptArgs['source']>, OrvoBotSendSource> = {
  chat: OrvoBotSendSource.CHAT,
  push: OrvoBotSendSource.PUSH,
  app_intent: OrvoBotSendSource.APP_INTENT,
  action_button_dictation: OrvoBotSendSource.ACTION_BUTTON_DICTATION,
};

/** The server may have taken the prompt, and only the answer is lost. */
const isAmbiguous = (error: unknown) =>
  isConnectError(
    error,
    Code.Unavailable,
    Code.DeadlineExceeded,
    Code.Unknown,
    Code.Internal,
    Code.Aborted,
    Code.Canceled,
    Code.DataLoss,
  );

/** Sends a prompt. When the answer gets lost, finds out what has become of it before anything goes out again. */
export async function sendPrompt(
  prompt: SendPromptArgs,
  { access, clock }: { access: BackendAccess; clock: Clock },
): Promise<{ accepted: true }> {
  try {
    return await sendOnce(prompt, { access, clock });
  } catch (lost) {
    if (!isAmbiguous(lost)) throw lost;
    // Whatever fails from here on says nothing about the first attempt, which may have arrived or still may.
    const keepDoubt = () => Promise.reject(lost);
    const status = await readSendStatus(prompt, { access, clock }).catch(keepDoubt);
    if (status.outcome === 'not-found') return sendOnce(prompt, { access, clock }).catch(keepDoubt);
    if (status.outcome === 'found' && status.record.status !== 'rejected') return { accepted: true };
    throw lost;
  }
}

async function sendOnce(
  prompt: SendPromptArgs,
  { access, clock }: { access: BackendAccess; clock: Clock },
): Promise<{ accepted: true }> {
  const { service, callOptions } = chatTurnsClient(access);
  const now = clock.now();
  const { delivery, dispatched, refusal } = await service().sendOrvoBotUserMessage(
    {
      agentId: prompt.agentId,
      messageId: prompt.clientNonce,
      text: prompt.prompt,
      sentAtMs: wholeMs(now),
      richText: prompt.richText,
      replyToId: prompt.replyToId,
      replyQuote: prompt.replyQuote,
      isFork: prompt.isFork ?? false,
      attachmentPaths: prompt.attachmentPaths ?? [],
      attachmentNames: prompt.attachmentNames ?? [],
      traceparent: prompt.traceparent,
      enterEpochMs: optionalMs(prompt.enterEpochMs),
      composedAtMs: optionalMs(prompt.composedAtMs),
      source: OrvoBotClientSurface.DESKTOP,
      mcpConfigJson: prompt.mcpConfigJson,
      sessionId: prompt.sessionId ?? '',
      machineId: prompt.machineId,
      onePasswordAppInstalled: prompt.onePasswordAppInstalled,
      initiator: prompt.initiator && INITIATORS[prompt.initiator],
      taskId: prompt.taskId,
      language: prompt.language,
      sendSource: prompt.source && SOURCES[prompt.source],
      firstSentAgeMs: ageMs(now, prompt.firstSentAtMs),
      rendersMcpElicitationForms: prompt.rendersMcpElicitationForms,
      renderedCardKinds: prompt.renderedCardKinds ?? [],
      sendPage: prompt.sendPage && OrvoBotSendPage.TASKS,
    },
    callOptions,
  );
  if (delivery === OrvoBotUserMessageDelivery.REFUSED || refusal)
    throw refusedAction(
      refusal?.message ?? 'The message was refused.',
      refusal?.failureCode || SERVER_REFUSED,
    );
  // The backend knows the Bot, and leaves its turns to the box.
  if (!dispatched && delivery === OrvoBotUserMessageDelivery.UNSPECIFIED)
    throw new ServerActionError({ status: 'unimplemented', scope: 'agent' });
  return { accepted: true };
}

const optionalMs = (ms: number | undefined) => (ms === undefined ? undefined : wholeMs(ms));
