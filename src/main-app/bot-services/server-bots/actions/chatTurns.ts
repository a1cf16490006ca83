import { ChatTurnsMethods } from '../../../../proto/duzaziru/v1/chat_turns_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import type { BackendAccess } from '../../../accounts/backend/backendAccess.ts';
import { botClient } from '../../clients/botClient.ts';

const ChatTurnsService = serviceOf('duzaziru.v1.OrvoBotService', ChatTurnsMethods);

export const chatTurnsClient = (access: BackendAccess, timeoutMs?: number) =>
  botClient(ChatTurnsService, { access }, timeoutMs);

export const wholeMs = (ms: number): bigint => BigInt(Math.max(0, Math.round(ms)));
/** The backend can't compare its clock with this computer's, so it is told how long ago something was. */
export const ageMs = (nowMs: number, sinceMs: number | undefined): bigint | undefined =>
  sinceMs === undefined ? undefined : wholeMs(nowMs - sinceMs);
