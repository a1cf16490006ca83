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
}

const SURFACE = 'desktop';
const PresenceService = serviceOf('duzaziru.v1.OrvoBotService', AgentStateMethods);

/** Tells the backend where the user is and what they look at. */
export function createClientPresence({ access }: { access: BackendAccess }): ClientPresence {
  const { service, callOptions } = botClient(PresenceService, { access });
  return {
    async report({ agentId = '', viewing, taskId, seenViewedAtMs, isTyping, intent }) {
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
    },
  };
}
