import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { CONNECTOR_AUTH_EVENT } from '../../../contracts/host/telemetry/events/hostEdges.ts';
import { type TambErrorRecord, tambErrorTags } from '../../../foundation/errors/tambError.ts';
import {
  boundedTelemetryToken as token,
  brandedId,
  brandLiteralEnum,
  type TelemetryText,
} from '../../../foundation/log/telemetryValues.ts';
import { isKnownPluginId } from '../../../foundation/model/connectors/connectorSlugs.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';
import type { SignInFailureClass } from './failureClass.ts';

/** Where in the app a sign-in began. */
export interface SignInOrigin {
  entryPoint?: string | undefined;
  /** Set for a card. */
  cardOrigin?: 'chat' | undefined;
  /** Whose connectors the card is about. */
  cardSource?: 'account' | 'bot' | undefined;
  cardId?: string | undefined;
  /** The Bot that asked for it, or else the one that it is for. */
  agentId?: string | undefined;
  /** The kind of Microsoft account. */
  accountType?: string | undefined;
}

export const originOf = ({
  entryPoint,
  cardId,
  cardAgentId,
  orvoBotAgentId,
  microsoftAccountType,
}: Pick<
  ArgsOf<'authenticateMcpServer'>,
  'entryPoint' | 'cardId' | 'cardAgentId' | 'orvoBotAgentId' | 'microsoftAccountType'
>): SignInOrigin => ({
  entryPoint,
  cardId,
  agentId: cardAgentId ?? orvoBotAgentId,
  accountType: microsoftAccountType,
  ...(cardId && { cardOrigin: 'chat', cardSource: orvoBotAgentId ? 'bot' : 'account' }),
});

/** One step on the way from "Connect" to a first call that works. */
export interface SignInStep extends SignInOrigin {
  phase: 'token_check' | 'flow_started' | 'callback_received' | 'token_stored' | 'first_call_ok';
  outcome: 'ok' | 'failed' | 'cancelled' | 'timeout';
  serverName: string;
  serverId?: string | undefined;
  isReauth?: boolean | undefined;
  /** Whether the page on which the user signs in was opened. */
  isAuthorizeOpened?: boolean | undefined;
  /** Whether the browser has come back. */
  isCallbackHit?: boolean | undefined;
  /** How the app learnt of it. */
  via?: 'callback' | 'token' | 'listing' | undefined;
  /** "on": the user was given the address at which an administrator can approve the app. */
  adminApprovalHelp?: string | undefined;
  error?: TambErrorRecord | undefined;
  /** For a refusal that has no error of its own. */
  reason?: string | undefined;
  /** What kind of error the service gave as it was asked for the sign-in. */
  probeError?: SignInFailureClass | undefined;
}

export type ReportSignInStep = (step: SignInStep) => void;

/** Never tells a name or an address that the user has chosen. */
export const createSignInReports =
  ({ record }: Pick<Telemetry, 'record'>): ReportSignInStep =>
  (step) =>
    record(CONNECTOR_AUTH_EVENT, ['failed', 'timeout'].includes(step.outcome) ? 'warn' : 'info', {
      phase: token(step.phase),
      outcome: token(step.outcome),
      connector: connectorLabelOf(step.serverName),
      surface: brandLiteralEnum('desktop'),
      server_id: brandedId(step.serverId),
      entry_point: token(step.entryPoint),
      card_origin: token(step.cardOrigin),
      card_source: token(step.cardSource),
      card_id: brandedId(step.cardId),
      agent_id: brandedId(step.agentId),
      account_type: token(step.accountType),
      admin_approval_help: token(step.adminApprovalHelp),
      reauth: step.isReauth,
      authorize_opened: step.isAuthorizeOpened,
      callback_hit: step.isCallbackHit,
      via: token(step.via),
      reason: token(step.reason),
      probe_error: token(step.probeError),
      ...(step.error && tambErrorTags(step.error)),
    });

function connectorLabelOf(serverName: string): TelemetryText {
  const slug = serverName.toLowerCase().replace(/[^a-z0-9]/g, '');
  return (isKnownPluginId(slug) && token(slug)) || brandLiteralEnum('custom_http');
}
