import {
  AgentStateMethods,
  OrvoBotBoxIntent,
  OrvoBotClientPresenceTrigger,
} from '../../../proto/duzaziru/v1/agent_state_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { botClient } from '../../bot-services/clients/botClient.ts';

/** What the user is about to do, so that the backend can ready their box. */
const BOX_INTENTS = {
  app_foreground: OrvoBotBoxIntent.APP_FOREGROUND,
  app_background: OrvoBotBoxIntent.APP_BACKGROUND,
  chat_open: OrvoBotBoxIntent.CHAT_OPEN,
  composer_focus: OrvoBotBoxIntent.COMPOSER_FOCUS,
  typing: OrvoBotBoxIntent.TYPING,
  upload_start: OrvoBotBoxIntent.UPLOAD_START,
  file_open: OrvoBotBoxIntent.FILE_OPEN,
  computer_open: OrvoBotBoxIntent.COMPUTER_OPEN,
} as const;

export interface PresenceReport {
  agentId?: string;
  viewing: boolean;
  taskId?: string | undefined;
  /** Up to when the user has seen the conversation. */
  seenViewedAtMs?: number | undefined;
  isTyping?: boolean;
  intent?: keyof typeof BOX_INTENTS;
}

export interface ClientPresence {
  /** Answers for how long the backend believes it. */
  report(presence: PresenceReport): Promise<{ presenceTtlMs: number; introTurnStarted?: true }>;
  /** No report is repeated any more, since it would go out as the next account's. */
  noteAccountDeparted(): void;
}

const SURFACE = 'desktop';
const PresenceService = serviceOf('duzaziru.v1.OrvoBotService', AgentStateMethods);

/**
 * Tells the backend where the user is and what they look at. Two reports may arrive in the wrong order, such as that of
 * the last letter typed and that of the window closed right after it. Messages that come in later would then count as
 * read, or as unread after a quick return to the window. So the later report is repeated once no older one is on its
 * way.
 */
export function createClientPresence({ access }: { access: BackendAccess }): ClientPresence {
  const { service, callOptions } = botClient(PresenceService, { access });
  const latest = new Map<string, PresenceReport>();
  /** The answers that are on their way, with what was reported. */
  const awaited = new Map<Promise<unknown>, PresenceReport>();

  const send = async ({
    agentId = '',
    viewing,
    taskId,
    seenViewedAtMs,
    isTyping,
    intent,
  }: PresenceReport) => {
    const { presenceTtlMs, introTurnStarted } = await service().reportOrvoBotClientPresence(
      {
        agentId,
        viewing,
        surface: SURFACE,
        installId: await access.getMachineId(),
        taskId,
        seenViewedAtMs: seenViewedAtMs === undefined ? undefined : BigInt(Math.round(seenViewedAtMs)),
        trigger: isTyping ? OrvoBotClientPresenceTrigger.TYPING : undefined,
        intent: intent && BOX_INTENTS[intent],
      },
      callOptions,
    );
    return { presenceTtlMs: Number(presenceTtlMs), ...(introTurnStarted && { introTurnStarted }) };
  };

  const report: ClientPresence['report'] = async (presence) => {
    const { agentId = '', viewing, taskId, seenViewedAtMs } = presence;
    latest.set(agentId, presence);
    const contradicts = (older: PresenceReport) =>
      (older.agentId ?? '') === agentId && older.viewing !== viewing;
    const older = [...awaited].filter(([, one]) => contradicts(one)).map(([answer]) => answer);
    const answer = send(presence);
    awaited.set(answer, presence);
    const answered = await answer.finally(() => awaited.delete(answer));
    if (older.length === 0) return answered;
    const again = Promise.allSettled(older).then(() =>
      latest.get(agentId) === presence ? report({ agentId, viewing, taskId, seenViewedAtMs }) : answered,
    );
    if (!viewing) return again;
    // Nobody waits for the repeat: the report is renewed in any case, and a page tells of its next chat only once this
    // one is answered.
    again.catch(() => {});
    return answered;
  };

  return { report, noteAccountDeparted: () => latest.clear() };
}
