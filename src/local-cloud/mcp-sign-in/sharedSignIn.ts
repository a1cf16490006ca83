import type { HandlerContext } from '@connectrpc/connect';
import type { CheckHttpMcpStatusRequest } from '../../proto/duzaziru/v1/connectors_pb.js';
import { callerOf } from '../backend/methods.ts';
import { botIdOf, requireIn, requireManager } from '../bot-contents/contentAccess.ts';
import { requireLendable } from '../bot-contents/pluginCredentials.ts';
import { pluginsOf } from '../bot-contents/pluginMethods.ts';
import { requireAnyBotFor } from '../sharing/botAccess.ts';
import { nameOf } from '../world/accounts.ts';

type SharingRequest = Pick<
  CheckHttpMcpStatusRequest,
  'accountKey' | 'shareWithBotAgentId' | 'shareWithBotPluginId' | 'shareAcknowledgedWarningVersion'
>;

/**
 * Lends the sign-in's account to a Bot, for everybody who uses that Bot. Where that isn't allowed, only the user is
 * signed in.
 */
export function shareWithBot(request: SharingRequest, context: HandlerContext): void {
  const { accountKey, shareWithBotAgentId: agentId, shareWithBotPluginId: pluginId } = request;
  if (!agentId) return;
  const acknowledgedWarningVersion = request.shareAcknowledgedWarningVersion ?? 0;
  const lender = callerOf(context);
  try {
    requireManager(context, agentId);
    const { owner, bot } = requireAnyBotFor(lender, botIdOf(lender, agentId), 'use');
    const plugin = requireIn(pluginsOf(owner, bot.id), ({ id }) => id === String(pluginId));
    requireLendable(lender, plugin, { accountKey, acknowledgedWarningVersion });
    plugin.lentBy = { userId: lender.identity.userId, name: nameOf(lender.identity), accountKey };
  } catch {}
}
