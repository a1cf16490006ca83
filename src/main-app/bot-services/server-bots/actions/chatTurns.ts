import { ChatTurnsMethods } from '../../../../proto/duzaziru/v1/chat_turns_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import type { BackendAccess } from '../../../accounts/backend/backendAccess.ts';
import { botClient } from '../../clients/botClient.ts';

const ChatTurnsService = serviceOf('duzaziru.v1.OrvoBotService', ChatTurnsMethods);

export const chatTurns = (access: BackendAccess, timeoutMs?: number) =>
  botClient(ChatTurnsService, { access }, timeoutMs);
